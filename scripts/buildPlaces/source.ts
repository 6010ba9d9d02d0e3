/*
 * Reads the tab-separated table of map objects and gives one typed object for each line after the
 * header. Cells are found by the column names of the header, so columns may be reordered or added
 * freely. Coordinates, aliases and the disused flag are converted, while the category is taken as
 * it is written.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { PlaceCategory } from '@/lib/places/place';

export const SOURCE_FILE = path.join(__dirname, '../../assets/places/source/osm.tsv');

/** One object of OpenStreetMap; what it lacks is empty. */
export interface SourceObject {
  /** "way/…" or "node/…" */
  id: string;
  latitude: number;
  longitude: number;
  category: PlaceCategory;
  region: string;
  /** Objects with the same value are one track, or one complex of tracks. */
  joined: string;
  name: string;
  aliases: string[];
  sport: string;
  surface: string;
  /**
   * Stays a text, so that an unknown length remains empty and does not become the number 0.
   */
  length: string;
  phone: string;
  email: string;
  website: string;
  vk: string;
  hours: string;
  description: string;
  disused: boolean;
}

export function readObjects(): SourceObject[] {
  // Empty lines are dropped, so a newline at the end of the table makes no object.
  const [header = '', ...lines] = readFileSync(SOURCE_FILE, 'utf8').split('\n').filter(Boolean);
  const columns = header.split('\t');
  return lines.map((line) => {
    const cells = line.split('\t');
    const cell = (column: string) => {
      // A column missing from the header has index -1, and a short line ends too early: both give
      // undefined and throw. An empty cell passes.
      const text = cells[columns.indexOf(column)];
      if (text === undefined) throw new Error(`No column "${column}" in "${line}"`);
      return text;
    };
    return {
      id: cell('id'),
      latitude: +cell('lat'),
      longitude: +cell('lon'),
      category: cell('category') as PlaceCategory,
      region: cell('region'),
      joined: cell('joined'),
      name: cell('name'),
      aliases: cell('aliases').split('|').filter(Boolean),
      sport: cell('sport'),
      surface: cell('surface'),
      length: cell('length'),
      phone: cell('phone'),
      email: cell('email'),
      website: cell('website'),
      vk: cell('vk'),
      hours: cell('hours'),
      description: cell('description'),
      disused: cell('disused') === 'yes',
    };
  });
}
