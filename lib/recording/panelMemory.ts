/* Whether the panel of a ride was left open, for as long as the app runs. */

const open = new Set<string>();

export function isPanelOpen(rideId: string): boolean {
  return open.has(rideId);
}

export function rememberPanel(rideId: string, isOpen: boolean): void {
  if (isOpen) open.add(rideId);
  else open.delete(rideId);
}
