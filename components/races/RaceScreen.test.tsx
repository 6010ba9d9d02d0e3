import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useFocusEffect, useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';

import { announceCatalogChange } from '@/lib/catalogs/catalogVersion';
import { refreshCatalogs } from '@/lib/catalogs/refreshCatalogs';
import * as links from '@/lib/platform/links';
import type { Race } from '@/lib/races/race';
import { replaceRaceCatalog } from '@/lib/races/raceCatalog';
import { passTime, setWallTime } from '@/test/platform/clock';
import { openedUrls } from '@/test/platform/links';
import { raceDataset, raceRecord } from '@/test/races';

import { RacePoster } from './RacePoster';
import { RaceScreen } from './RaceScreen';

jest.mock('expo-router', () => ({
  router: { replace: jest.fn(), navigate: jest.fn() },
  useFocusEffect: jest.fn(),
  useLocalSearchParams: jest.fn(),
}));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
jest.mock('@/lib/catalogs/refreshCatalogs', () => ({ refreshCatalogs: jest.fn(async () => {}) }));

const SOURCE = 'https://example.org/race';

function publish(fields: Partial<Race>): void {
  replaceRaceCatalog(raceDataset([raceRecord(fields)]));
  announceCatalogChange();
}

beforeEach(() => {
  setWallTime(new Date(2026, 8, 12, 12).getTime());
  jest.mocked(refreshCatalogs).mockClear();
  jest.mocked(useFocusEffect).mockImplementation((effect) => useEffect(effect, [effect]));
  jest.mocked(useLocalSearchParams).mockReturnValue({ id: raceRecord().id });
});

test('a race that is not there yet is asked for, and follows its catalog from then on', () => {
  render(<RaceScreen />);
  expect(screen.getByText('Анонс не найден')).toBeOnTheScreen();
  expect(refreshCatalogs).toHaveBeenCalledWith(true, ['races']);

  const registration = { registration_url: SOURCE, registration_kind: 'web_form' } as const;
  act(() => publish(registration));
  expect(screen.getByText('Регистрация')).toBeOnTheScreen();
  expect(screen.getByText('Начать заезд')).toBeOnTheScreen();
  expect(screen.queryByText(/Сегодня вне этих дат/)).toBeNull();

  const cancellation = {
    reason: 'Размыло трассу',
    confirmed_at: '2026-09-11T09:00:00Z',
    source_url: SOURCE,
  };
  act(() => publish({ ...registration, status: 'cancelled', cancellation }));
  expect(screen.getByText('Размыло трассу')).toBeOnTheScreen();
  expect(screen.queryByText('Регистрация')).toBeNull();
  expect(screen.queryByText('Начать заезд')).toBeNull();
});

test('links go to the system, and a link that it can’t open is explained', async () => {
  publish({
    contacts: [{ kind: 'phone', value: '+79161234567', label: 'Штаб', source_url: SOURCE }],
  });
  render(<RaceScreen />);
  await act(async () => fireEvent.press(screen.getByLabelText('Позвонить: Штаб')));
  expect(openedUrls().at(-1)).toBe('tel:+79161234567');
  expect(screen.queryByText(/Не удалось открыть/)).toBeNull();

  jest.spyOn(links, 'openUrl').mockRejectedValueOnce(new Error('No app for it'));
  await act(async () => fireEvent.press(screen.getByLabelText('Позвонить: Штаб')));
  expect(screen.getByText(/^Не удалось открыть звонок/)).toBeOnTheScreen();
});

test('a poster that comes too late stays hidden', () => {
  const poster = { url: 'https://example.org/poster.jpg', caption: 'Афиша', source_url: SOURCE };
  render(<RacePoster race={raceRecord({ poster })} />);
  const { onLoad } = screen.UNSAFE_root.findAll(({ props }) => !!props.onLoad)[0]!.props;
  expect(screen.getByText('Загрузка афиши…')).toBeOnTheScreen();
  act(() => passTime(15_000));
  expect(screen.getByText('Анонс гонки')).toBeOnTheScreen();
  act(() => {
    onLoad();
  });
  expect(screen.getByText('Анонс гонки')).toBeOnTheScreen();
});
