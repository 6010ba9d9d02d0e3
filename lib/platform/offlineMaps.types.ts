/** A corner is [longitude, latitude]. */
type Corner = [number, number];

export interface RegionRequest {
  name: string;
  styleURL: string;
  /** North-east, then south-west. */
  bounds: [Corner, Corner];
  minZoom: number;
  maxZoom: number;
  /** Kept with the region. */
  metadata: Record<string, unknown>;
}

/** How much of a region is there. All of it may be missing while a download begins. */
export interface RegionCounts {
  completedResourceCount?: number;
  requiredResourceCount?: number;
  completedResourceSize?: number;
  /** Null or not a number while nothing is required yet. */
  percentage?: number | null;
}

/** A region as the map's own store tells it: what it was given may come back in another form. */
export interface StoredRegion extends RegionCounts {
  name: string;
  metadata?: unknown;
  bounds?: unknown;
}

export type DownloadEvent = { name: string } & (
  | { type: 'progress'; counts: RegionCounts }
  /** Also told of a download that was paused or deleted. */
  | { type: 'error'; message?: string }
);
