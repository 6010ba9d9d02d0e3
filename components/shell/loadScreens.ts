/** The phone has all screens from the start; see the browser's side. */
export function loadScreensAhead(): () => void {
  return () => undefined;
}
