import { onDevice } from '@/test/device';

const size = onDevice('windowSize', () => ({ width: 390, height: 844 }));

export function useWindowSize(): { width: number; height: number } {
  return { ...size() };
}

/** Turns the phone or opens a keyboard; the component under test has to be drawn again. */
export function setWindowSize(width: number, height: number): void {
  Object.assign(size(), { width, height });
}
