import type { AttendanceRows } from '@/lib/events/selectDiscovery';
import type { MapIntentData } from '@/lib/map/mapIntent';

/** What all sources of the map tab bring together. */
export interface MapSourceData extends MapIntentData {
  attendance?: AttendanceRows;
}

/** What one area brings to the map tab. Its hook loads no more than the rider's choice needs. */
export interface MapSource {
  data: MapSourceData;
  loading: boolean;
  /** Why something is missing that the rider wants to see. */
  error: string | null;
  /** Tries again what has failed; what is there stays. */
  reload: () => void;
}
