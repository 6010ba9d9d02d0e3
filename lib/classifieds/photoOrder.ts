export interface TileLayout {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The list with one item taken out of its place and put in at another. */
export function moved<Item>(items: readonly Item[], from: number, to: number): Item[] {
  const rest = items.filter((_, index) => index !== from);
  return [...rest.slice(0, to), items[from] as Item, ...rest.slice(to)];
}

/** The place whose tile lies nearest to the middle of a tile that was dragged by so much. */
export function nearestPlace(
  layouts: readonly (TileLayout | undefined)[],
  from: number,
  dx: number,
  dy: number,
): number {
  const middle = ({ x, y, width, height }: TileLayout) => [x + width / 2, y + height / 2] as const;
  const start = layouts[from];
  if (!start) return from;
  const [x, y] = middle(start);
  let nearest = from;
  let least = Infinity;
  layouts.forEach((layout, place) => {
    if (!layout) return;
    const [placeX, placeY] = middle(layout);
    const distance = Math.hypot(placeX - x - dx, placeY - y - dy);
    if (distance < least) [nearest, least] = [place, distance];
  });
  return nearest;
}
