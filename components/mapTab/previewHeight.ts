interface Room {
  /** Of all that lies over the map, between its top and bottom distance. */
  chromeHeight: number;
  topInset: number;
  searchHeight: number;
  hasNotice: boolean;
  signedIn: boolean;
}

/** How high a preview may be on a short screen, so that some map stays in sight above it. */
export function previewHeight(room: Room): number {
  const above = room.topInset + 10 + room.searchHeight + (room.hasNotice ? 108 : 0);
  const below = 36 + 52 + (room.signedIn ? 54 : 0);
  return Math.min(280, Math.max(120, room.chromeHeight - above - below - 100));
}
