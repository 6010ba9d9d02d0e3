import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

let holds = 0;

/** Keeps the screen on until the returned function is called; several callers don't interfere. */
export function keepScreenAwake(): () => void {
  const tag = `velq-${++holds}`;
  // Without an activity, as after a restart by the system, there is no screen to keep on.
  activateKeepAwakeAsync(tag).catch(() => undefined);
  return () => {
    deactivateKeepAwake(tag).catch(() => undefined);
  };
}
