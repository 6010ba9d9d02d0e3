/* How the panel of a running ride answers to a finger. Lengths in points, speeds in points a ms. */

export interface Drag {
  dx: number;
  /** Grows downwards. */
  dy: number;
}

const LEAST = 8;
const STEEPNESS = 1.3;

export function isVerticalDrag({ dx, dy }: Drag): boolean {
  return Math.abs(dy) > LEAST && Math.abs(dy) > STEEPNESS * Math.abs(dx);
}

/** Whether a drag over the scrolling details closes them. Anything else scrolls. */
export function pullsDetailsDown(drag: Drag, scrollOffset: number): boolean {
  return scrollOffset <= 0 && drag.dy > 0 && isVerticalDrag(drag);
}

const FLICK = 0.35;
const CLEAR_MOVE = 28;

/** Whether the details stay open once the finger is gone. */
export function opensAfterDrag(
  { dy, velocity }: { dy: number; velocity: number },
  height: number,
  detailHeight: number,
): boolean {
  if (Math.abs(velocity) > FLICK) return velocity < 0;
  if (Math.abs(dy) > CLEAR_MOVE) return dy < 0;
  return height > detailHeight / 2;
}

const LOW_WINDOW = 500;

/** The greatest height of the whole panel; on a low window it may cover nearly all of the map. */
export function mostPanelHeight(windowHeight: number, safeTop: number): number {
  if (windowHeight < LOW_WINDOW) return windowHeight - safeTop - 16;
  return Math.min(0.68 * windowHeight, windowHeight - safeTop - 140);
}
