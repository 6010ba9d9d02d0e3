/*
 * Drives the motorcycle fields as a rider would, through labels and visible texts, against the
 * real catalog module. A small stateful parent feeds each change back as the next value, and a
 * mock records the forms that were reported. The cases cover a choice from the catalog, a catalog
 * replaced while the list is open, and a name the catalog lacks.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';

import { announceCatalogChange } from '@/lib/catalogs/catalogVersion';
import { emptyMotorcycleForm, type MotorcycleForm } from '@/lib/motorcycles/motorcycleForm';
import { motorcycleBrands } from '@/lib/reference/motorcycleBrands';

import { MotorcycleFields } from './MotorcycleFields';

/**
 * The checks read only the last call, so the forms reported by the steps in between don't matter.
 */
const onChange = jest.fn<void, [MotorcycleForm]>();

/**
 * The fields keep no copy of the form. Without this state a chosen brand would never come back as
 * `value`, and the model could not be opened.
 */
function Form() {
  const [form, setForm] = useState(emptyMotorcycleForm);
  return (
    <MotorcycleFields
      value={form}
      onChange={(next) => {
        onChange(next);
        setForm(next);
      }}
    />
  );
}

it('takes a motorcycle from the catalog with its volume', () => {
  render(<Form />);
  fireEvent.press(screen.getByLabelText('Марка мотоцикла: выбрать'));
  // A Cyrillic query has to find a brand written in Latin letters.
  fireEvent.changeText(screen.getByLabelText('Поиск марки'), 'ктм');
  fireEvent.press(screen.getByText('KTM'));
  fireEvent.press(screen.getByLabelText('Модель мотоцикла: выбрать'));
  fireEvent.changeText(screen.getByLabelText('Поиск модели'), '300 exc');
  fireEvent.press(screen.getByText('300 EXC'));

  // The volume is the catalog's 293, not the 300 in the model's name.
  expect(onChange).toHaveBeenLastCalledWith({
    brand: 'KTM',
    model: '300 EXC',
    engineKind: 'combustion',
    engineCc: '293',
  });
  expect(
    screen.getByText('По каталогу 2026 года — 293 см³. Если объём отличается, укажите свой.'),
  ).toBeOnTheScreen();

  // Switching the engine kind drops the volume that the catalog filled in.
  fireEvent.press(screen.getByText('Электро'));
  expect(onChange.mock.lastCall?.[0]).toMatchObject({ engineKind: 'electric', engineCc: '' });
});

it('shows a catalog that arrives while the rider chooses', () => {
  render(<Form />);
  fireEvent.press(screen.getByLabelText('Марка мотоцикла: выбрать'));
  // The catalog is shared by the whole module, so the list is kept here and put back at the end of
  // the test.
  const before = motorcycleBrands.get();
  act(() => {
    motorcycleBrands.replace([
      ...before,
      { id: 'swallow', name: 'Ласточка', aliases: [], models: [] },
    ]);
    announceCatalogChange();
  });
  // The query matches both the first name and the one that replaces it, so the second change must
  // reach the open list without more typing.
  fireEvent.changeText(screen.getByLabelText('Поиск марки'), 'ласт');
  act(() => {
    motorcycleBrands.replace([
      ...before,
      { id: 'swallow', name: 'Ласта', aliases: [], models: [] },
    ]);
    announceCatalogChange();
  });
  expect(screen.getByText('Ласта')).toBeOnTheScreen();
  motorcycleBrands.replace(before);
});

it('lets the rider name a motorcycle that the catalog lacks', () => {
  render(<Form />);
  fireEvent.press(screen.getByLabelText('Марка мотоцикла: выбрать'));
  fireEvent.changeText(screen.getByLabelText('Поиск марки'), 'Самоделка');
  expect(screen.getByText('Ничего не нашли')).toBeOnTheScreen();
  // The search text becomes the brand, and the model turns into a plain text field, which is why
  // its label no longer ends in a prompt to choose.
  fireEvent.press(screen.getByText('Нет в списке — добавить свою марку'));
  fireEvent.changeText(screen.getByLabelText('Модель мотоцикла'), 'Первая');
  expect(onChange.mock.lastCall?.[0]).toMatchObject({ brand: 'Самоделка', model: 'Первая' });

  const volume = screen.getByLabelText('Объём двигателя, см³');
  // A fraction is refused, but the error waits until the rider leaves the field.
  fireEvent.changeText(volume, '250.5');
  expect(screen.queryByText('Введите целое число, например 250')).toBeNull();
  fireEvent(volume, 'blur');
  expect(screen.getByText('Введите целое число, например 250')).toBeOnTheScreen();
});
