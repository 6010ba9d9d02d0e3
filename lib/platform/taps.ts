import { steadyTime } from '@/lib/platform/clock';

/** A glove or a bump presses twice: the second tap comes within this time … */
export const SECOND_TAP_MS = 500;
/** … and about where the first one was. What lies further off has been meant. */
const SAME_PLACE = 32;

/** What a press tells: of a touch in the app's own words, of a click in the browser's. */
export interface PressEvent {
  nativeEvent: {
    pageX?: number;
    pageY?: number;
    timestamp?: number;
    timeStamp?: number;
    detail?: number;
  };
}

interface Touch {
  x: number;
  y: number;
  /** When the finger was there, by the clock of the events: the app may hear of it much later. */
  at: number;
  heardAt: number;
}

let lastTap: Touch | null = null;

/** Keyboards and assistive tools press too, but they have no finger on the button. */
export function isTouch(event: PressEvent | undefined): event is PressEvent {
  const { detail, pageX } = event?.nativeEvent ?? {};
  return detail === undefined ? pageX !== undefined : detail > 0;
}

function touchOf({ nativeEvent }: PressEvent): Touch {
  const heardAt = steadyTime();
  const { pageX = NaN, pageY = NaN, timestamp, timeStamp } = nativeEvent;
  return { x: pageX, y: pageY, at: timestamp ?? timeStamp ?? heardAt, heardAt };
}

/** Whether a touch only repeats the last tap. */
export function isSecondTap(event: PressEvent | undefined): boolean {
  if (!lastTap || !isTouch(event)) return false;
  const { x, y, at, heardAt } = touchOf(event);
  // Nobody tells where a dialog of the phone was touched: that was here, too.
  const isElsewhere = Math.hypot(x - lastTap.x, y - lastTap.y) > SAME_PLACE;
  // A busy app hears of both at once: the rider has tapped again because nothing had happened.
  const passed = Math.min(at - lastTap.at, heardAt - lastTap.heardAt);
  return passed < SECOND_TAP_MS && !isElsewhere;
}

/** Notes a press, and answers whether it counts: only the first of two taps does. */
export function takeTap(event: PressEvent | undefined): boolean {
  const counts = !isSecondTap(event);
  if (isTouch(event)) lastTap = touchOf(event);
  return counts;
}

/** Whoever has done something else since the last tap means the next one, wherever it is. */
export function forgetTap(): void {
  lastTap = null;
}

/** For how long no finger has pressed anything. */
export function sinceTap(): number {
  return lastTap ? steadyTime() - lastTap.heardAt : Infinity;
}

/** Notes the answer to a dialog of the phone. */
export function noteTapSomewhere(): void {
  lastTap = touchOf({ nativeEvent: {} });
}

/**
 * For what a tap has started: call the answer at its end. What appears then has come under a finger
 * that may just be tapping again. What nobody has tapped for just now leaves the last tap alone.
 */
export function prolongTap(): () => void {
  const tap = lastTap;
  if (!tap || steadyTime() - tap.heardAt > SECOND_TAP_MS) return () => {};
  return () => {
    if (tap !== lastTap) return;
    const now = steadyTime();
    tap.at += now - tap.heardAt;
    tap.heardAt = now;
  };
}
