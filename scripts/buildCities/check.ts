/*
 * Stops the build at the first row that breaks the app's limits. `checkRows` takes the fault of
 * the payload, then looks at the row itself, and throws with the title and key of the culprit. The
 * id tells the two kinds apart: 0 and below is a region, above is a town.
 */
import type { CityRow, Payload } from './rows';

const LONGEST_TEXT = 100;
const MOST_TEXTS = 100;

const isText = (text: string) => text.trim() !== '' && text.length <= LONGEST_TEXT;
const isList = (texts: string[]) => texts.length <= MOST_TEXTS && texts.every(isText);
/**
 * NaN fails every comparison, so a coordinate that was no number is refused here too.
 */
const isOnEarth = (lon: number, lat: number) => Math.abs(lon) <= 180 && Math.abs(lat) <= 90;

/**
 * West may not exceed east, so a box across the 180th meridian, such as 170 to -170, is refused.
 */
function areBounds([west, south, east, north]: [number, number, number, number]): boolean {
  return isOnEarth(west, south) && isOnEarth(east, north) && west <= east && south <= north;
}

/** The limits of a geography that the app stores: without them it would be dropped later. */
function payloadFault({ title, subtitle, aliases, coordinate, geo }: Payload): string | undefined {
  if (!isText(title) || !isText(subtitle) || !isList(aliases)) return 'a text is blank or too long';
  if (!isOnEarth(...coordinate)) return 'its position is not on Earth';
  if (!geo) return undefined;
  const names = [geo.countryCode, geo.country, geo.regionId, geo.region];
  if (!names.every(isText) || !isList(geo.regionAliases)) return 'its geography has a wrong text';
  if (!geo.regionBounds || !areBounds(geo.regionBounds)) return 'its bounds are wrong';
  return undefined;
}

/** Refuses rows that the app could not work with. */
export function checkRows(rows: CityRow[]): void {
  // Collected before the loop, so a town may stand ahead of its region.
  const regions = new Set(rows.filter(({ id }) => id <= 0).map(({ id }) => id));
  const ids = new Set<number>();
  for (const row of rows) {
    const isRegion = row.id <= 0;
    let fault = payloadFault(row.payload);
    // A fault found from here on replaces the payload's, which is reported only if the row is
    // otherwise in order.
    if (!Number.isInteger(row.id) || ids.has(row.id)) fault = 'its id is no number or used twice';
    else if (isRegion !== (row.payload.kind === 'region')) fault = 'its id belongs to another kind';
    else if (isRegion !== (row.payload.geo !== undefined)) fault = 'only regions have a geography';
    else if (isRegion ? row.regionId !== null : !regions.has(Number(row.regionId ?? NaN))) {
      fault = 'it has no region';
    } else if (!Number.isInteger(row.population) || row.population < 0) {
      fault = 'its population is wrong';
    } else if (!row.title) fault = 'its name has no letters';
    if (fault) throw new Error(`"${row.payload.title}" (${row.payload.key}): ${fault}`);
    ids.add(row.id);
  }
}
