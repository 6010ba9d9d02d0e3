/*
 * Tests the replay of a recorded ride on a map: playing by the clock, moving by touch or step, and
 * keeping the moment in full screen. One made-up track of 241 seconds serves all tests, so each
 * expected time can be worked out from it. The clock is moved by hand, and the position is read
 * from the text that the screen shows.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { layOutMap } from '@/test/maps';
import { passTime } from '@/test/platform/clock';
import { settle } from '@/test/recording';
import { pointAt } from '@/test/trackPoints';

import { AnimatedTrackMap } from './AnimatedTrackMap';

/** A minute at 36 km/h, two minutes in a tunnel, and a minute at 72 km/h. */
const TRACK = Array.from({ length: 122 }, (_, index) =>
  index <= 60
    ? pointAt(index, index * 10)
    : pointAt(index + 120, 2000 + index * 20, { speed: index === 100 ? -1 : 72 }),
);

/**
 * Pending work is settled before the map gets its layout, so each test starts with the screen
 * ready.
 */
async function open(): Promise<void> {
  render(<AnimatedTrackMap points={TRACK} />);
  await act(settle);
  layOutMap();
}

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Runs inside act, so the updates caused by the clock are drawn before the next check.
 */
const wait = (seconds: number) => act(() => passTime(seconds * 1000));
const slider = () => screen.getByLabelText('Время на маршруте');

beforeEach(() => {
  // There is no real map here.
  jest.spyOn(console, 'warn').mockImplementation();
});

it('plays the ride by the clock, at three speeds, and from its start again', async () => {
  await open();
  screen.getByText('0 с / 4 мин 1 с');
  press('Воспроизвести заезд');
  await wait(10);
  screen.getByText('10 с / 4 мин 1 с');
  screen.getByText('36 км/ч');

  // Each press goes one speed up from the speed it names: 1x to 2x, then to 4x. Ten seconds at 4x
  // add 40 to the first 10, which gives 50.
  press('Скорость воспроизведения 1x');
  press('Скорость воспроизведения 2x');
  await wait(10);
  screen.getByText('50 с / 4 мин 1 с');
  press('Пауза');
  // Time passes while paused, and the moment must not move.
  await wait(10);
  screen.getByText('50 с / 4 мин 1 с');

  press('Воспроизвести заезд');
  await wait(10);
  screen.getByText('1 мин 30 с / 4 мин 1 с');
  // At 90 s the last point, from second 60, is 30 s old and its speed still shows. One second
  // later, at 94 s, it is gone.
  screen.getByText('36 км/ч');
  await wait(1);
  screen.getByText('Нет GPS');
  // 60 s at 4x would lead past the end, so the ride stops at 241 s.
  await wait(60);
  screen.getByText('4 мин 1 с / 4 мин 1 с');
  press('Воспроизвести заезд');
  await wait(1);
  // Playing from the end starts at zero and keeps the speed of 4x.
  screen.getByText('4 с / 4 мин 1 с');
});

it('goes to any moment by touch and by step, and stops there', async () => {
  await open();
  // A width of 241 for 241 seconds makes one point equal one second.
  fireEvent(slider(), 'layout', { nativeEvent: { layout: { width: 241 } } });
  press('Воспроизвести заезд');
  // The slider begins 20 points from the page edge, so a touch at 220 means 200 s, or 3 min 20 s.
  const touch = (pageX: number) => ({ nativeEvent: { pageX, locationX: pageX - 20 } });
  fireEvent(slider(), 'responderGrant', touch(220));
  screen.getByText('3 мин 20 с / 4 мин 1 с');
  screen.getByText('72 км/ч');
  // The thumb under the finger may be what the move is measured from.
  fireEvent(slider(), 'responderMove', { nativeEvent: { pageX: 27, locationX: 1 } });
  // The move to 27 gives 27 - 20 = 7 s, not the 1 that locationX says. It is still 7 after five
  // seconds, because the touch has stopped the replay.
  await wait(5);
  screen.getByText('7 с / 4 мин 1 с');

  const step = (actionName: string) =>
    fireEvent(slider(), 'accessibilityAction', { nativeEvent: { actionName } });
  // A step is 10 s, and going back from 7 s ends at zero instead of below it.
  step('decrement');
  screen.getByText('0 с / 4 мин 1 с');
  step('increment');
  screen.getByText('10 с / 4 мин 1 с');
  expect(slider()).toHaveAccessibilityValue({ min: 0, max: 241, now: 10, text: '10 с' });
});

it('explains its colours and keeps the moment in full screen', async () => {
  await open();
  screen.getByLabelText(
    'Скорость на маршруте: синий — 0, жёлтый — 40, красный — 80 км/ч. Серый — нет данных скорости',
  );
  press('Слои карты');
  fireEvent.press(screen.getByRole('radio', { name: 'Слой: Схема' }));
  expect(screen.queryByRole('radio')).toBeNull();
  fireEvent(slider(), 'accessibilityAction', { nativeEvent: { actionName: 'increment' } });

  press('Карта во весь экран');
  screen.getByText('10 с / 4 мин 1 с');
  // Full screen must not leave a second map behind it.
  expect(screen.getAllByLabelText('Карта заезда')).toHaveLength(1);
  press('Слои карты');
  // The chosen layer is kept in full screen, just as the moment is.
  expect(screen.getByRole('radio', { name: 'Слой: Схема' })).toBeChecked();
  press('Свернуть карту');
});
