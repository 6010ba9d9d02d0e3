import type { Coordinate } from '@/lib/geo/coordinate';

import type { SearchGeography } from './geography';

/** The payload of one row of the offline city database. */
export interface CityRecord {
  /** "city:<id>" or "region:<id>". */
  key: string;
  kind: 'city' | 'region';
  title: string;
  subtitle: string;
  /** Further words under which it is found: former names and, once read, its region's names. */
  detail: string;
  aliases: string[];
  coordinate: Coordinate;
  population: number;
  /** Rows of regions carry it; a place takes its region's when it is read. */
  geo: SearchGeography;
}
