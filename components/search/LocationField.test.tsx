/*
 * Drives the location field and its modal with a pressable text for the map and a fake location
 * service that returns one address. The tests follow a tap on the map through the address lookup
 * to confirmation, for a single place and for a zone with a radius, and then the way through a
 * refused permission. The device is reset before each test, so answers set in one don't reach the
 * next.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';

import { resetDevice } from '@/test/device';
import { locationPermission, setLocation } from '@/test/platform/location';

import { LocationField } from './LocationField';
import type { PickerMapProps } from './PickerMap';
import { PlaceModal } from './PlaceModal';

/** The map itself needs a phone; the rider's tap on it is a button here. */
jest.mock('./PickerMap', () => ({
  // Jest's Babel plugin lifts the mock above the imports and rejects a factory that reads most
  // outside names, so `Text` is fetched inside.
  PickerMap({ onChoose }: PickerMapProps) {
    const { Text } = jest.requireActual('react-native');
    return <Text onPress={() => onChoose({ latitude: 47.24, longitude: 38.9 })}>Точка</Text>;
  },
}));

const TAGANROG = 'Таганрог, Ростовская область';
const ADDRESS = { city: 'Таганрог', region: 'Ростовская область', country: 'Россия' };

const radius = () => screen.getByLabelText('Радиус, км');
/**
 * The strict comparison means that a button whose state leaves out `disabled` doesn't pass as
 * enabled.
 */
const isEnabled = (button: string) =>
  screen.getByLabelText(button).props.accessibilityState.disabled === false;

beforeEach(() => {
  resetDevice();
  setLocation({ addresses: [ADDRESS] as never });
});

it('takes the point that the rider confirms', async () => {
  const onChange = jest.fn();
  render(<LocationField value={null} onChange={onChange} />);
  fireEvent.press(screen.getByLabelText('Город: выбрать на карте'));
  // The map is open but has no point yet, so there is nothing to confirm.
  expect(isEnabled('Выбрать это место')).toBe(false);

  fireEvent.press(screen.getByText('Точка'));
  // Must be looked for before the wait below, since the lookup is still pending only until then.
  expect(screen.getByText('Определяем место…')).toBeOnTheScreen();
  await screen.findByText(TAGANROG);
  fireEvent.press(screen.getByLabelText('Выбрать это место'));
  expect(onChange).toHaveBeenCalledWith(expect.objectContaining({ city: 'Таганрог' }));
  // The stub is gone, which shows that confirming closed the map.
  expect(screen.queryByText('Точка')).toBeNull();
});

it('leaves the list of towns to its caller and keeps the map as the second way', () => {
  const onSearchCity = jest.fn();
  render(
    <LocationField
      value={null}
      onChange={jest.fn()}
      city="Таганрог"
      region="Ростовская область"
      onSearchCity={onSearchCity}
    />,
  );
  fireEvent.press(screen.getByLabelText(`Город: ${TAGANROG}`));
  expect(onSearchCity).toHaveBeenCalled();
  // With `onSearchCity` given, pressing the field calls it and leaves the map closed.
  expect(screen.queryByText('Точка')).toBeNull();
  fireEvent.press(screen.getByLabelText('Выбрать на карте'));
  // The known town and region are carried over as the text of the map's search.
  expect(screen.getByLabelText('Найти город на карте').props.value).toBe(TAGANROG);
});

it('saves a zone with a valid radius, and stays open when that fails', async () => {
  const onConfirm = jest.fn().mockRejectedValue(new Error('Нет сети. Повторите позже.'));
  render(
    <PlaceModal initial={null} initialRadiusKm={50} onClose={jest.fn()} onConfirm={onConfirm} />,
  );
  fireEvent.press(screen.getByText('Точка'));
  await screen.findByText('События в радиусе 50 км');

  // Whole kilometres from 1 to 20 000 pass, so 0, 20001 and 2.5 fail. The padded 70 comes last
  // because it stays in the field and is what gets saved below, as the number 70.
  for (const [text, valid] of [
    ['0', false],
    ['', false],
    ['20001', false],
    ['2.5', false],
    [' 70 ', true],
  ] as const) {
    fireEvent.changeText(radius(), text);
    expect(screen.queryByText('Введите радиус от 1 до 20 000 км.') === null).toBe(valid);
    expect(isEnabled('Сохранить')).toBe(valid);
  }
  fireEvent.press(screen.getByLabelText('Сохранить'));
  await screen.findByText('Нет сети. Повторите позже.');
  expect(onConfirm).toHaveBeenCalledWith(expect.objectContaining({ label: TAGANROG }), 70);
  // After the rejected save the button works again, so the rider can retry without choosing the
  // place anew.
  expect(isEnabled('Сохранить')).toBe(true);
});

it('leads to the settings when the permission is missing', async () => {
  setLocation({
    answers: {
      foreground: locationPermission('denied'),
      background: locationPermission('denied'),
    },
  });
  render(<PlaceModal initial={null} onClose={jest.fn()} onConfirm={jest.fn()} />);
  fireEvent.press(screen.getByText('Точка'));
  await screen.findByText(/Android требует доступ/);
  expect(screen.getByLabelText('Открыть настройки приложения')).toBeOnTheScreen();

  // Only the foreground permission is granted now. Finding the town on the second try shows that
  // the lookup works without the background one.
  setLocation({
    answers: {
      foreground: locationPermission('granted'),
      background: locationPermission('denied'),
    },
  });
  fireEvent.press(screen.getByLabelText('Определить место ещё раз'));
  await screen.findByText(TAGANROG);
});
