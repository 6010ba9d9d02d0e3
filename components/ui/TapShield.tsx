import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { after } from '@/lib/platform/clock';

import { subscribeClosedWindows } from './useCloseOnBack';

/** Within which the second tap of a double tap comes. */
const DOUBLE_TAP_MS = 300;

/**
 * Lies over the pages for a moment when a window has closed: the second tap on the button that did it
 * would press whatever comes into sight.
 */
export function TapShield() {
  const [isUp, setUp] = useState(false);
  useEffect(() => {
    let stopTimer = () => {};
    const stop = subscribeClosedWindows(() => {
      stopTimer();
      setUp(true);
      stopTimer = after(DOUBLE_TAP_MS, () => setUp(false));
    });
    return () => {
      stop();
      stopTimer();
    };
  }, []);
  return isUp ? <View style={StyleSheet.absoluteFill} /> : null;
}
