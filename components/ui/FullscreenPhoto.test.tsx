/*
 * Tests turning photos by a pull without real gestures: a stub of `ZoomView` keeps the props of
 * the active page, and each case calls `onPull` and `onRelease` by hand, then looks at what was
 * selected.
 */
import { render } from '@testing-library/react-native';
import type { ComponentProps } from 'react';

import { FullscreenPhoto } from './FullscreenPhoto';
import type { ZoomView } from './ZoomView';

/** What the gestures of the middle photo are told. */
let gestures: ComponentProps<typeof ZoomView>;
jest.mock('./ZoomView', () => ({
  ZoomView(props: ComponentProps<typeof ZoomView>) {
    // The neighbours render this stub too, and the last of them would otherwise replace the middle
    // one.
    if (props.active) gestures = props;
    return null;
  },
}));

const photos = ['one', 'two', 'three'].map((key) => ({ key, source: key, label: key }));

// At a width of 390 the limit is min(52, 390 / 4 = 97.5) = 52, so 52 turns the page and 51
// doesn't.
test.each([
  ['a slow pull brings the one before', 1, 52, { x: 10, y: 0 }, 0],
  ['and the next one', 1, -52, { x: -10, y: 0 }, 2],
  ['a short one springs back, however fast it was', 1, 51, { x: 900, y: 0 }, null],
  ['nothing comes before the first', 0, 200, { x: 900, y: 0 }, null],
])('%s', (_what, index, distance, velocity, expected) => {
  const onSelect = jest.fn();
  const area = { width: 390, height: 700, zoomed: false };
  const rest = { ref: null, onSelect, onZoom: jest.fn(), onClose: jest.fn() };
  render(<FullscreenPhoto {...area} {...rest} photos={photos} index={index} />);
  gestures.onPull(distance);
  gestures.onRelease(velocity);
  expect(onSelect.mock.calls).toEqual(expected === null ? [] : [[expected]]);
});
