import { useEffect, useState } from 'react';
import { AccessibilityInfo } from 'react-native';

/** Whether the system asks for less motion; `undefined` until it has answered. */
export function useReducedMotion(): boolean | undefined {
  const [reduced, setReduced] = useState<boolean>();
  useEffect(() => {
    // A change that arrives before the first answer is newer than that answer.
    let waiting = true;
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', (value) => {
      waiting = false;
      setReduced(value);
    });
    AccessibilityInfo.isReduceMotionEnabled()
      .then((value) => {
        if (waiting) setReduced(value);
      })
      .catch(() => {});
    return () => {
      waiting = false;
      subscription.remove();
    };
  }, []);
  return reduced;
}
