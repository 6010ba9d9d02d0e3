/*
 * Tests how an overlay leaves: it plays its exit after its parent dropped it, turns round when
 * opened again, and skips the exit if it was never seen. Fake timers move the animations on, and
 * the window's own events are fired by hand. The last case puts a plain `Modal` under the same
 * `OverlayPresence`.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Modal, Platform, Text } from 'react-native';

import { OverlayModal } from './OverlayModal';
import { OverlayPresence } from './OverlayPresence';
import { MOTION } from './tokens';

// Tests end animations at once and have no native driver; here their time matters.
jest
  .spyOn(Platform as unknown as { isDisableAnimations: boolean }, 'isDisableAnimations', 'get')
  .mockReturnValue(false);
jest.replaceProperty(MOTION as { nativeDriver: boolean }, 'nativeDriver', false);

const onExited = jest.fn();
const onDismiss = jest.fn();
const onRequestClose = jest.fn();

function Screen({ open, text = 'Фильтры' }: { open: boolean; text?: string }) {
  return (
    <OverlayPresence onExited={onExited}>
      {open && (
        <OverlayModal label={text} onRequestClose={onRequestClose} onDismiss={onDismiss}>
          <Text>{text}</Text>
        </OverlayModal>
      )}
    </OverlayPresence>
  );
}

/**
 * Finds content that is still drawn but already hidden from screen readers, as it is during the
 * exit.
 */
const hidden = { includeHiddenElements: true };
const modal = () => screen.UNSAFE_getByType(Modal);
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));

async function openSheet(): Promise<void> {
  render(<Screen open />);
  await act(async () => {}); // the system's answer about motion
  // Only this event makes the overlay ready to animate; without it no exit would be played.
  fireEvent(modal(), 'show');
  // The 50 ms to spare let the last frame of the entrance run.
  pass(MOTION.enterMs + 50);
}

beforeEach(() => {
  jest.useFakeTimers();
  // Clears the recorded calls only; the mocked animation switch above keeps its value, which a
  // reset would drop.
  jest.clearAllMocks();
});
afterEach(() => jest.useRealTimers());

it('plays its exit after the screen stopped rendering it, and reports it once', async () => {
  await openSheet();
  screen.rerender(<Screen open={false} />);
  pass(MOTION.leaveMs / 2);
  expect(screen.getByText('Фильтры', hidden)).toBeTruthy();
  expect(screen.queryByText('Фильтры')).toBeNull(); // nothing to touch or read any more
  fireEvent(modal(), 'requestClose');
  expect(onRequestClose).not.toHaveBeenCalled();
  expect(onExited).not.toHaveBeenCalled();

  // With the half before it, this is one and a half times the exit.
  pass(MOTION.leaveMs);
  expect(screen.queryByText('Фильтры', hidden)).toBeNull();
  // The closed window and its dismissal can both end the exit, so a second report would show up
  // here.
  pass(1000);
  expect(onExited).toHaveBeenCalledTimes(1);
  expect(onDismiss).toHaveBeenCalledTimes(1);
});

it('turns round when it is opened again during its exit', async () => {
  await openSheet();
  screen.rerender(<Screen open={false} />);
  pass(MOTION.leaveMs / 2);
  screen.rerender(<Screen open text="Новые фильтры" />);
  pass(1000);
  // Found without `hidden`, so the content can be used again.
  expect(screen.getByText('Новые фильтры')).toBeTruthy();
  expect(onExited).not.toHaveBeenCalled();
});

it('closes at once when it was never shown', async () => {
  render(<Screen open />);
  // `show` is deliberately not fired, so closing takes the path without an animation and without
  // `onDismiss`.
  await act(async () => {});
  screen.rerender(<Screen open={false} />);
  expect(screen.queryByText('Фильтры', hidden)).toBeNull();
  expect(onExited).toHaveBeenCalledTimes(1);
  expect(onDismiss).not.toHaveBeenCalled();
});

it('lets a window without an exit of its own go at once', () => {
  const plain = (open: boolean) => (
    <OverlayPresence onExited={onExited}>
      {open && (
        <Modal>
          <Text>Карта</Text>
        </Modal>
      )}
    </OverlayPresence>
  );
  render(plain(true));
  expect(screen.getByText('Карта')).toBeTruthy();
  screen.rerender(plain(false));
  expect(screen.queryByText('Карта', hidden)).toBeNull();
  expect(onExited).toHaveBeenCalledTimes(1);
});
