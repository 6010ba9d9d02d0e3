/** Opens the screen that a tapped push belongs to. No pushes are received yet. */
export function setupNotificationHandlers(): () => void {
  return () => {};
}
