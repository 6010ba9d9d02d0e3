import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

const TAG = 'velq';
let holds = 0;

/** Fails without an activity: then there is no screen to keep on. */
function end(): void {
  deactivateKeepAwake(TAG).catch(() => undefined);
}

/** Keeps the screen on until the returned function is called; several callers don't interfere. */
export function keepScreenAwake(): () => void {
  let isHeld = true;
  if (++holds === 1) {
    // When the rider wiped the app away, the end came too late. The phone would take the screen of
    // the next activity for one that stays on already.
    end();
    activateKeepAwakeAsync(TAG).catch(() => undefined);
  }
  return () => {
    if (!isHeld) return;
    isHeld = false;
    if (--holds === 0) end();
  };
}
