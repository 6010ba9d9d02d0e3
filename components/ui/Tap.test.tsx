import { fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { prolongTap } from '@/lib/platform/taps';
import { resetDevice } from '@/test/device';
import { passTime, steadyTime } from '@/test/platform/clock';

import { SwitchRow } from './SwitchRow';
import { Tap, type TapProps } from './Tap';

beforeEach(() => {
  resetDevice();
  // Long after whatever the last test has tapped.
  fireEvent.press(show(jest.fn()), touch({ pageY: -1000 }));
});

function show(onPress: () => void, props: TapProps = {}) {
  render(
    <Tap {...props} onPress={onPress}>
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

it.each([
  ['two taps', {}],
  ['two presses on a way back', { leadsBack: true }],
])('takes %s for one when the busy app hears of both at once', (_, props) => {
  const onPress = jest.fn();
  const button = show(onPress, props);
  passTime(2000);
  fireEvent.press(button, touch({ timestamp: 1000 }));
  fireEvent.press(button, touch({ timestamp: 1900 }));
  expect(onPress).toHaveBeenCalledTimes(1);
});

const BACK = { leadsBack: true };
const OTHER = {};
type Press = [ms: number, button: TapProps, not?: 'not'];

it.each<[string, ...Press[]]>([
  ['leads back from page to page', [0, BACK], [400, BACK], [800, BACK]],
  ['leads back once for a glove', [0, BACK], [150, BACK, 'not'], [300, BACK, 'not']],
  ['leads back again after the glove', [0, BACK], [200, BACK, 'not'], [400, BACK]],
  ['spares what lies under the way back', [0, BACK], [400, OTHER, 'not'], [800, OTHER, 'not']],
  ['keeps the page that has just opened', [0, OTHER], [400, BACK, 'not'], [800, BACK]],
  ['waits for the end of a tremble', [0, OTHER], [300, OTHER, 'not'], [700, OTHER, 'not']],
])('%s', (_, ...presses) => {
  const start = steadyTime();
  for (const [ms, button, not] of presses) {
    passTime(start + ms - steadyTime());
    // The next page takes a moment to appear.
    const onPress = jest.fn(() => passTime(100));
    // Events may count from another moment than the app does.
    fireEvent.press(show(onPress, button), touch({ timestamp: ms - 10_000 }));
    expect([ms, onPress.mock.calls.length]).toEqual([ms, not ? 0 : 1]);
  }
});

it('leads back again when a slow app has heard late of the press before', () => {
  const onPress = jest.fn();
  const button = show(onPress, BACK);
  fireEvent.press(button, touch({ timestamp: 1000 }));
  passTime(250);
  fireEvent.press(button, touch({ timestamp: 1400 }));
  expect(onPress).toHaveBeenCalledTimes(2);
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
  const button = show(onPress, { quick: true });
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
