import { steadyTime } from '@/lib/platform/clock';

/** A glove or a bump presses twice: the second tap comes within this time … */
export const SECOND_TAP_MS = 500;
/** … and about where the first one was. What lies further off has been meant. */
const SAME_PLACE = 32;
/** Whoever goes back page by page presses the same place again, though slower than a glove … */
const NEXT_BACK_MS = 350;
/** … and a slow app may hear of the next press somewhat sooner after the last one. */
const NEXT_BACK_HEARD_MS = 200;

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
  /** How long what it has started took to appear. */
  tookMs: number;
  leadsBack: boolean;
}

let lastTap: Touch | null = null;

/** Keyboards and assistive tools press too, but they have no finger on the button. */
export function isTouch(event: PressEvent | undefined): event is PressEvent {
  const { detail, pageX } = event?.nativeEvent ?? {};
  return detail === undefined ? pageX !== undefined : detail > 0;
}

function touchOf({ nativeEvent }: PressEvent, leadsBack = false): Touch {
  const heardAt = steadyTime();
  const { pageX = NaN, pageY = NaN, timestamp, timeStamp } = nativeEvent;
  const at = timestamp ?? timeStamp ?? heardAt;
  return { x: pageX, y: pageY, at, heardAt, tookMs: 0, leadsBack };
}

/** Whether a touch only repeats the last tap. */
export function isSecondTap(event: PressEvent | undefined, leadsBack = false): boolean {
  if (!lastTap || !isTouch(event)) return false;
  const { x, y, at, heardAt } = touchOf(event);
  // Nobody tells where a dialog of the phone was touched: that was here, too.
  if (Math.hypot(x - lastTap.x, y - lastTap.y) > SAME_PLACE) return false;
  const [pressed, heard] = [at - lastTap.at, heardAt - lastTap.heardAt];
  // A busy app hears of both at once: the rider has tapped again because nothing had happened.
  if (leadsBack && lastTap.leadsBack) return pressed < NEXT_BACK_MS || heard < NEXT_BACK_HEARD_MS;
  return Math.min(pressed, heard) - lastTap.tookMs < SECOND_TAP_MS;
}

/** Notes a press, and answers whether it counts: only the first of two taps does. */
export function takeTap(event: PressEvent | undefined, leadsBack = false): boolean {
  const counts = !isSecondTap(event, leadsBack);
  // A glove may go on trembling, but whoever goes back page by page would lose one press after another.
  const isNoted = counts || !leadsBack || !lastTap?.leadsBack;
  if (isTouch(event) && isNoted) lastTap = touchOf(event, leadsBack);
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
  if (!tap || steadyTime() - tap.heardAt - tap.tookMs > SECOND_TAP_MS) return () => {};
  return () => {
    tap.tookMs = steadyTime() - tap.heardAt;
  };
}
