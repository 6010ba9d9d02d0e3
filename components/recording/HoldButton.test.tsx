import type { ReactElement } from 'react';
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { resetDevice } from '@/test/device';
import { openAlerts, pressAlert } from '@/test/platform/alerts';
import { passTime } from '@/test/platform/clock';

import { HoldButton } from './HoldButton';

const onComplete = jest.fn();
const button = () => screen.getByRole('button', { name: 'Завершить' });
const pass = (ms: number) => act(() => passTime(ms));

/** Also takes in the system's answer about motion. */
async function show(button: ReactElement): Promise<void> {
  render(button);
  await act(async () => {});
}

const FINGER = { nativeEvent: { pageX: 10, pageY: 10 } };
const KEYBOARD = { nativeEvent: {} };

beforeEach(() => {
  resetDevice();
  jest.clearAllMocks();
});

test('acts once after a second under the finger, and never earlier', async () => {
  await show(<HoldButton title="Завершить" compact onComplete={onComplete} />);
  fireEvent(button(), 'pressIn');
  pass(900);
  screen.getByText('Держите…');
  fireEvent(button(), 'pressOut');
  fireEvent.press(button(), FINGER);
  pass(2000);
  screen.getByText('Держать 1 с');
  expect(onComplete).not.toHaveBeenCalled();

  fireEvent(button(), 'pressIn');
  pass(1000);
  fireEvent(button(), 'pressOut');
  fireEvent.press(button(), FINGER);
  pass(2000);
  expect(onComplete).toHaveBeenCalledTimes(1);
  expect(openAlerts()).toHaveLength(0);
});

test('a hold that was overtaken does nothing', async () => {
  await show(<HoldButton title="Завершить" onComplete={onComplete} />);
  fireEvent(button(), 'pressIn');
  screen.rerender(
    <HoldButton title="Завершить" pendingTitle="Сохраняем" disabled onComplete={onComplete} />,
  );
  pass(1000);
  screen.getByText('Сохраняем');
  expect(onComplete).not.toHaveBeenCalled();
});

test.each([
  ['a keyboard', () => fireEvent.press(button(), KEYBOARD)],
  [
    'a screen reader',
    () => fireEvent(button(), 'accessibilityAction', { nativeEvent: { actionName: 'activate' } }),
  ],
])('%s confirms in a dialog', async (_tool, activate) => {
  await show(<HoldButton title="Завершить" onComplete={onComplete} />);
  activate();
  pressAlert('Отмена');
  expect(onComplete).not.toHaveBeenCalled();
  activate();
  pressAlert('Подтвердить');
  expect(onComplete).toHaveBeenCalledTimes(1);
});
