import { useEffect } from 'react';

import { keepScreenAwake } from '@/lib/platform/keepAwake';

/** Keeps the device's screen on while it is mounted. */
export function Awake() {
  useEffect(keepScreenAwake, []);
  return null;
}
