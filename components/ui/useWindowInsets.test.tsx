/*
 * Checks that `useWindowInsets` adds the strip a side navigation bar takes from the page to the
 * inset on that side. The safe area provider gets its frame and insets directly, so no layout has
 * to happen first.
 */
import { renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { Dimensions } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';

import { useWindowInsets } from './useWindowInsets';

const screen = Dimensions.get('window');

test.each([
  ['right', 0, { left: 0, right: 48 }],
  ['left', 48, { left: 48, right: 0 }],
])('a window keeps clear of a navigation bar at the %s of the screen', (_side, x, expected) => {
  // The page is 48 narrower than the window: at x = 0 the missing 48 lie on the right, at x = 48
  // on the left.
  const frame = { x, y: 0, width: screen.width - 48, height: screen.height };
  const insets = { top: 24, bottom: 0, left: 0, right: 0 };
  const wrapper = ({ children }: { children: ReactNode }) => (
    <SafeAreaProvider initialMetrics={{ frame, insets }}>{children}</SafeAreaProvider>
  );
  const { result } = renderHook(useWindowInsets, { wrapper });
  expect(result.current).toEqual({ top: 24, bottom: 0, ...expected });
});
