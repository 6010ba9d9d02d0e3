import { fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { prolongTap } from '@/lib/platform/taps';
import { resetDevice } from '@/test/device';
import { passTime } from '@/test/platform/clock';

import { SwitchRow } from './SwitchRow';
import { Tap } from './Tap';

beforeEach(() => {
  resetDevice();
  // Long after whatever the last test has tapped.
  fireEvent.press(show(jest.fn()), touch({ pageY: -1000 }));
});

function show(onPress: () => void, quick = false) {
  render(
    <Tap quick={quick} onPress={onPress}>
      <Text>Принять</Text>
    </Tap>,
  );
  return screen.getByRole('button', { name: 'Принять' });
}

const touch = (event: object) => ({ nativeEvent: { pageX: 100, pageY: 100, ...event } });

it.each([
  ['a second tap', { timestamp: 1350 }, 1],
  ['a second tap that slips', { timestamp: 1120, pageX: 112, pageY: 85 }, 1],
  ['a press after a look at the screen', { timestamp: 1600 }, 2],
  ['what lies beside it', { timestamp: 1200, pageY: 148 }, 2],
  ['a key of a keyboard', { timestamp: 1200, pageX: undefined, pageY: undefined }, 2],
  ['a screen reader in the browser', { timestamp: 1200, detail: 0 }, 2],
])('%s', (_, event, presses) => {
  const onPress = jest.fn();
  const button = show(onPress);
  fireEvent.press(button, touch({ timestamp: 1000 }));
  passTime(event.timestamp - 1000);
  fireEvent.press(button, touch(event));
  expect(onPress).toHaveBeenCalledTimes(presses);
});

it('counts a second tap that the busy app hears of late by when the finger was there', () => {
  const opened = jest.fn();
  fireEvent.press(show(jest.fn()), touch({ timestamp: 1000 }));
  passTime(900);
  fireEvent.press(show(opened), touch({ timestamp: 1300 }));
  expect(opened).not.toHaveBeenCalled();
});

it('takes two taps for one when the busy app hears of both at once', () => {
  const pause = jest.fn();
  const button = show(pause);
  passTime(1500);
  fireEvent.press(button, touch({ timestamp: 1000 }));
  fireEvent.press(button, touch({ timestamp: 1900 }));
  expect(pause).toHaveBeenCalledTimes(1);
});

it('takes no tap right after what the last one opened has been drawn', () => {
  const next = jest.fn();
  fireEvent.press(
    show(() => passTime(900)),
    touch({ timestamp: 1000 }),
  );
  passTime(0);
  fireEvent.press(show(next), touch({ timestamp: 2200 }));
  expect(next).not.toHaveBeenCalled();
});

it('takes no tap right after the answer to the last one has changed the screen', () => {
  const next = jest.fn();
  fireEvent.press(show(jest.fn()), touch({ timestamp: 1000 }));
  const end = prolongTap();
  passTime(3000);
  end();
  fireEvent.press(show(next), touch({ timestamp: 4200 }));
  expect(next).not.toHaveBeenCalled();
  passTime(600);
  fireEvent.press(show(next), touch({ timestamp: 4800 }));
  expect(next).toHaveBeenCalledTimes(1);
});

it('lets a stepper be pressed as fast as one can', () => {
  const onPress = jest.fn();
  const button = show(onPress, true);
  for (const timestamp of [1000, 1150, 1300]) fireEvent.press(button, touch({ timestamp }));
  expect(onPress).toHaveBeenCalledTimes(3);
});

it('switches once when a glove taps twice', () => {
  const onChange = jest.fn();
  render(<SwitchRow title="Приглашения" value={false} onChange={onChange} />);
  const toggle = screen.getByLabelText('Приглашения');
  for (const ms of [0, 300, 600]) {
    passTime(ms);
    fireEvent(toggle, 'valueChange', true);
  }
  expect(onChange).toHaveBeenCalledTimes(2);
});
