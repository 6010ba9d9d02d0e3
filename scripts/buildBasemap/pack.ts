/**
 * All tiles in one file, which the browser's map takes apart again: the length of the table, the
 * table, then the tiles one after another.
 */
export function packTiles(tiles: ReadonlyMap<string, Uint8Array>): Buffer {
  const table: Record<string, [offset: number, length: number]> = {};
  let offset = 0;
  for (const [name, { length }] of tiles) {
    table[name] = [offset, length];
    offset += length;
  }
  const tableBytes = Buffer.from(JSON.stringify(table));
  const size = Buffer.alloc(4);
  size.writeUInt32LE(tableBytes.length);
  return Buffer.concat([size, tableBytes, ...tiles.values()]);
}
