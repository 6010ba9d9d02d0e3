import type { Coordinate } from '@/lib/geo/coordinate';
import type { MapItem } from '@/lib/map/mapItems';

import type { SearchGeography } from './geography';
import type { PickedPlace } from './pickedPlace';
import type { ScorableItem, TextScore } from './score';

export type SearchKind = 'place' | 'event' | 'race' | 'city' | 'region';

/** One thing that the search can find. */
export interface SearchDocument extends ScorableItem {
  /** "<kind>:<id>", unique among all documents. */
  key: string;
  kind: SearchKind;
  coordinate?: Coordinate;
  /** The marker of a place, event or race that has a point. */
  item?: MapItem;
  /** What opens it; towns and regions have no page. */
  href?: MapItem['href'];
  /** These are of towns and regions only. */
  population?: number;
  geo?: SearchGeography;
  /** The part of the query that names the town, and what is left of the query. */
  matchedQuery?: string;
  remainingQuery?: string;
}

export type RankedDocument = SearchDocument & TextScore;

export function isGeography({ kind }: { kind: SearchKind }): boolean {
  return kind === 'city' || kind === 'region';
}

/** The town or region as the value of a field; nothing for other documents. */
export function geographyPlace(document: SearchDocument): PickedPlace | undefined {
  const { geo, title, coordinate = [0, 0] } = document;
  if (!geo) return undefined;
  return {
    city: geo.city ?? '',
    region: geo.region,
    country: geo.country,
    label: title,
    latitude: coordinate[1],
    longitude: coordinate[0],
    searchArea: geo,
  };
}
