const CELL = 64;

/** One cell of the grid over the ground, in device pixels. */
export function groundPattern(pixelRatio: number): ImageData {
  const size = CELL * pixelRatio;
  const cell = new ImageData(size, size);
  for (let along = 0; along < size; along += 1) {
    for (const pixel of [along, along * size]) cell.data.set([255, 255, 255, 14], pixel * 4);
  }
  return cell;
}
