/** What the style's address of the tiles begins with. */
export const BASEMAP_PROTOCOL = 'basemap';

type Tiles = (name: string) => ArrayBuffer;

/** The file is a table of the tiles behind its length, then the tiles, all of it compressed. */
async function loadTiles(): Promise<Tiles> {
  const response = await fetch('/basemap/tiles.bin');
  if (!response.ok || !response.body) throw new Error(`Base map: ${response.status}`);
  const unpacked = response.body.pipeThrough(new DecompressionStream('gzip'));
  const bytes = await new Response(unpacked).arrayBuffer();
  const tableLength = new DataView(bytes).getUint32(0, true);
  const start = 4 + tableLength;
  const table = JSON.parse(new TextDecoder().decode(new Uint8Array(bytes, 4, tableLength))) as {
    [name: string]: [offset: number, length: number];
  };
  return (name) => {
    const [offset, length] = table[name] ?? [0, 0];
    return bytes.slice(start + offset, start + offset + length);
  };
}

let tiles: Promise<Tiles> | null = null;

/** One copy in memory serves all maps, so each but the first is there at once. */
function allTiles(): Promise<Tiles> {
  tiles ??= loadTiles().catch((error: unknown) => {
    // The next map, or "repeat", asks again.
    tiles = null;
    throw error;
  });
  return tiles;
}

export async function basemapTile(url: string): Promise<ArrayBuffer> {
  const tileOf = await allTiles();
  return tileOf(url.slice(`${BASEMAP_PROTOCOL}://`.length));
}
