import tilesUrl from '@/assets/basemap/tiles.bin';
import worldUrl from '@/assets/basemap/world.geojson';

/** What the style's addresses of the base map begin with. */
export const BASEMAP_PROTOCOL = 'basemap';
/** Land and water, as one GeoJSON file. */
export const WORLD = `${BASEMAP_PROTOCOL}://world`;

type Tiles = (name: string) => ArrayBuffer;

/** The file is a table of the tiles behind its length, then the tiles, all of it compressed. */
async function loadTiles(): Promise<Tiles> {
  const response = await fetch(tilesUrl);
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

async function loadWorld(): Promise<object> {
  const response = await fetch(worldUrl);
  if (!response.ok) throw new Error(`Base map: ${response.status}`);
  return response.json();
}

/** One copy in memory serves all maps: each but the first is there at once, without a network. */
function keep<Part>(load: () => Promise<Part>): () => Promise<Part> {
  let part: Promise<Part> | null = null;
  return () => {
    part ??= load().catch((error: unknown) => {
      // The next map, or "repeat", asks again.
      part = null;
      throw error;
    });
    return part;
  };
}

const allTiles = keep(loadTiles);
const world = keep(loadWorld);

/** So that a map which is first opened without a network has something to show. */
export async function loadBasemap(): Promise<void> {
  await Promise.all([world(), allTiles()]);
}

/** What stands at an address of the base map. */
export async function basemapPart(url: string): Promise<ArrayBuffer | object> {
  if (url === WORLD) return world();
  const tileOf = await allTiles();
  return tileOf(url.slice(`${BASEMAP_PROTOCOL}://`.length));
}
