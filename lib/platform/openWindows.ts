import { create } from 'zustand';

/** How many sheets, dialogs and other windows lie over the pages. */
const useOpenWindows = create(() => ({ count: 0 }));

const count = (change: number) =>
  useOpenWindows.setState((windows) => ({ count: windows.count + change }));

/** For as long as a window lies over the pages. Returns the end of that. */
export function coverPages(): () => void {
  count(1);
  return () => count(-1);
}

export const areCovered = () => useOpenWindows.getState().count > 0;

/** Whether a window lies over the pages: what isn't urgent waits until it has closed. */
export const useIsCovered = () => useOpenWindows((windows) => windows.count > 0);
