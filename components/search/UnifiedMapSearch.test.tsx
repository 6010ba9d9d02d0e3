/*
 * Tests the whole search screen from typed text to chosen row, with the town lookup running
 * against the test database. Each test opens the screen through one helper, types or passes a
 * first query, and waits for rows by their accessibility labels. Statements to the database can be
 * intercepted, either to count lookups or to make them fail, and the interception has to be
 * released before towns can load normally again.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import type { SearchDocument } from '@/lib/search/searchDocument';
import { interceptStatements } from '@/test/platform/sqlite';

import { UnifiedMapSearch, type UnifiedMapSearchProps } from './UnifiedMapSearch';

/**
 * One mock serves all tests, so its calls are cleared before each of them.
 */
const onChoose = jest.fn();

function open(props: Partial<UnifiedMapSearchProps> = {}) {
  return render(
    <UnifiedMapSearch documents={[]} onChoose={onChoose} onClose={jest.fn()} {...props} />,
  );
}

const type = (text: string) => fireEvent.changeText(screen.getByLabelText(/^Поиск город/), text);
/**
 * Waits for the row, because towns arrive only after the typing pause and the lookup.
 */
const row = (name: string) => screen.findByLabelText(name);

/**
 * Has no coordinate, which is why its row ends with the offer to open the description.
 */
const RACE: SearchDocument = {
  key: 'race:1',
  kind: 'race',
  title: 'Кубок Таганрога',
  subtitle: 'Ростовская область',
  detail: 'Эндуро · 26 сентября',
  aliases: [],
};

beforeEach(() => onChoose.mockClear());

it('finds a town without a network and hands it over', async () => {
  open();
  expect(screen.getByText('Куда поедем?')).toBeOnTheScreen();
  // Latin letters are typed, and the Russian town name must still be found.
  type('vjcrdf');
  expect(screen.getByText('Ищем…')).toBeOnTheScreen();

  fireEvent.press(await row('Город: Москва, Россия'));
  expect(onChoose).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Москва', geo: expect.objectContaining({ city: 'Москва' }) }),
  );
});

it('asks the town database once, after a pause in typing', async () => {
  open();
  const asked: unknown[] = [];
  const release = interceptStatements((sql, params) => {
    // Other statements pass by uncounted; only the second parameter of a town lookup is kept.
    if (sql.includes('city_fts')) asked.push(params[1]);
  });
  // Five changes without a pause: each cancels the timer of the one before, so only the last text
  // is looked up, in its Latin spelling.
  for (const text of ['а', 'ам', 'амд', 'амде', 'амдерма']) type(text);
  await row('Город: Амдерма, Ненецкий автономный округ');
  release();
  expect(asked).toEqual(['amderma']);
});

it('puts two towns before the events and keeps the rest of the query', async () => {
  const onSearchEvents = jest.fn();
  open({ context: 'events', documents: [RACE], onSearchEvents });
  type('гонка Таганрог');
  // The race word isn't part of the town name, so it is kept and shown after the action.
  expect(await screen.findByText('События здесь · гонка')).toBeOnTheScreen();

  type('Таганрог');
  await row('Город: Таганрог, Ростовская область');
  expect(screen.getByText('Эндуро · 26 сентября · Открыть описание')).toBeOnTheScreen();
  fireEvent.press(screen.getByLabelText('Показать события по запросу'));
  expect(onSearchEvents).toHaveBeenCalledWith('Таганрог');
});

it('offers no region where a town is asked for', async () => {
  // The first query is searched without typing, and this context accepts only towns.
  open({ context: 'profileCity', initialQuery: 'ростов' });
  await row('Город: Ростов-на-Дону, Ростовская область');
  expect(screen.queryByLabelText('Регион: Ростовская область, Россия')).toBeNull();
  // No tab titled so may exist, as this context has no tabs.
  expect(screen.queryByText('События')).toBeNull();
});

it('keeps other results when the towns fail, and tries again', async () => {
  const release = interceptStatements(() => {
    throw new Error('disk I/O error');
  });
  open({ documents: [RACE], initialQuery: 'таганрог' });
  const retry = await screen.findByLabelText('Повторить загрузку городов');
  expect(screen.getByText('Кубок Таганрога')).toBeOnTheScreen();
  // The places tab doesn't depend on towns, so their failure isn't reported there.
  fireEvent.press(screen.getByText('Места'));
  expect(screen.queryByLabelText('Повторить загрузку городов')).toBeNull();
  fireEvent.press(screen.getByText('Все'));

  // Released before the retry, or the second lookup would fail as well.
  release();
  fireEvent.press(screen.getByLabelText('Повторить загрузку городов'));
  await row('Город: Таганрог, Ростовская область');
  await waitFor(() => expect(screen.queryByText('Дополняем результаты…')).toBeNull());
  expect(retry).not.toBeOnTheScreen();
});
