interface MapSize {
  width: number;
  height: number;
}

interface Edges {
  topInset: number;
  bottomInset: number;
  leftInset: number;
  rightInset: number;
}

const MENU_WIDTH = 288;

/** Where the menu of map styles fits between what the screen lays over the map. */
export function layerMenuPlace(
  /** Null before the first layout. */
  map: MapSize | null,
  { topInset, bottomInset, leftInset, rightInset }: Edges,
  leastTop: number,
): { top: number; right: number; width: number; maxHeight: number | '70%' } {
  const right = rightInset + 12;
  if (!map) {
    return { top: Math.max(leastTop, topInset + 62), right, width: MENU_WIDTH, maxHeight: '70%' };
  }
  const bottom = map.height - bottomInset - 12;
  const top = Math.max(leastTop, topInset + 12, Math.min(topInset + 62, bottom - 120));
  return {
    top,
    right,
    width: Math.min(MENU_WIDTH, Math.max(0, map.width - leftInset - rightInset - 24)),
    maxHeight: Math.max(44, bottom - top),
  };
}
