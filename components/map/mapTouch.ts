import { isSecondTap, type PressEvent } from '@/lib/platform/taps';

/** The SDK tells of a press later, and without the touch that it came from. */
let isRepeated = false;

export function noteMapTouch(event: PressEvent): void {
  isRepeated = isSecondTap(event);
}

/** What the map calls when it is pressed; a second tap doesn't count. */
export function mapPress<Pressed>(
  onPress: ((pressed: Pressed) => void) | undefined,
): ((pressed: Pressed) => void) | undefined {
  return onPress && ((pressed) => (isRepeated ? undefined : onPress(pressed)));
}
