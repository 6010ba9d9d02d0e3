import type { Feature, MultiPolygon, Polygon } from 'geojson';

import type { Coordinate } from '@/lib/geo/coordinate';

/** Explored or bounded land: valid polygons that don't overlap. */
export type ExplorationCoverage = Feature<Polygon | MultiPolygon>;

export interface ExplorationPlace {
  id: string;
  name: string;
  kind: 'city' | 'village' | 'region';
  /** A country code such as "RU". */
  country: string;
  /** The region that holds the place. */
  regionId: string | null;
  center: Coordinate;
  boundary: ExplorationCoverage;
  source: string;
  boundaryVersion: string;
}

/** The places in which progress is measured. */
export interface ExplorationCatalog {
  /** Changes with the content. */
  version: string;
  attribution: string;
  /** Countries whose cities are all in the catalog; only these get a total. */
  completeCountries: string[];
  places: ExplorationPlace[];
}

/** The version of a catalog that isn't there. */
export const NO_CATALOG_VERSION = 'unavailable';

export const EMPTY_CATALOG: ExplorationCatalog = {
  version: NO_CATALOG_VERSION,
  attribution: '',
  completeCountries: [],
  places: [],
};

/** A piece of a route, for telling new ground from old. */
export interface ExplorationBucket {
  /** Names a cell of the earth. */
  id: string;
  center: Coordinate;
  /** Ridden in this cell, at most 100. */
  meters: number;
}

/**
 * One ride or imported workout, reduced to what the explored land is made of. Outside of the background
 * thread each look at `coverage.geometry` or `buckets` parses the whole ride: see `fold.ts`.
 */
export interface ExplorationActivity {
  version: 1;
  /** "velq:" or "apple_health:" and the id of the ride or workout. */
  id: string;
  source: 'velq' | 'apple_health';
  /** ISO-8601. */
  startedAt: string;
  /** ISO-8601. */
  endedAt: string;
  /** The same for two recordings of one ride. */
  fingerprint: string;
  /** Which catalog `placeMeters` is about. */
  catalogVersion: string;
  /** Null without a usable route. */
  coverage: ExplorationCoverage | null;
  buckets: ExplorationBucket[];
  /** Metres of the route inside each place. */
  placeMeters: Record<string, number>;
  distanceM: number;
}

export type ExplorationUnit = 'km²' | 'мест' | 'городов' | 'регионов' | '%' | 'активностей';

export interface ExplorationBadge {
  /** "single:…" counts new land of one activity, "route:…" new routes. */
  id: string;
  name: string;
  value: number;
  target: number;
  unit: ExplorationUnit;
  earned: boolean;
  /** Only on badges of one place. */
  placeId?: string;
  /** Earned within an earlier boundary of its place. */
  historicalBoundary?: true;
}

export interface ExploredActivity {
  id: string;
  /** What this activity opened. */
  newAreaM2: number;
  /** The share of its route over new ground, 0 to 1. */
  newRouteFraction: number;
  newRoute: boolean;
  /** Another recording of the same ride came earlier. */
  duplicate: boolean;
}

export interface ExploredPlace {
  id: string;
  /** Ridden inside the boundary. */
  meters: number;
  areaM2: number;
  /** Explored share of the place, 0 to 100. */
  percent: number;
  visited: boolean;
}

export interface BoundaryAward {
  badge: ExplorationBadge;
  /** The boundary in which it was earned. */
  boundary: ExplorationCoverage;
}

/** All that an account has explored. Snapshots never change: a new state is a new object. */
export interface ExplorationSnapshot {
  version: 1;
  catalogVersion: string;
  coverage: ExplorationCoverage | null;
  areaM2: number;
  /** Activities that count, those without a usable route included. */
  processed: number;
  /** Those without a usable route. */
  skipped: number;
  /** Those derived with another catalog. */
  catalogPending: number;
  /** By start, then id. */
  activities: ExploredActivity[];
  /** Only places with progress. */
  places: ExploredPlace[];
  boundaryAwards: BoundaryAward[];
  badges: ExplorationBadge[];
}
