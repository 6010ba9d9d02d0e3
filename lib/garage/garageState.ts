import type { GarageEvent, GarageEventInput } from './garageEvents';

export interface GarageState {
  ownerId: string | null;
  /** The whole log of the account, all motorcycles, in order. */
  events: GarageEvent[];
  /** True from the switch to an account until its log has been read or could not be. */
  loading: boolean;
  /** Something is being saved. */
  busy: boolean;
  /** Changes that the backend hasn't got yet. */
  pending: number;
  /** What went wrong on this device. */
  error: string | null;
  /** What went wrong with the backend; nothing is lost by it. */
  syncError: string | null;
  notificationError: string | null;
  /** Takes finished rides into the log and reads it anew. Failures land in the texts above. */
  refresh(): Promise<void>;
  /** Saves changes on this device, all or none. Fails with a text for the rider. */
  commit(motorcycleId: string, inputs: readonly GarageEventInput[]): Promise<void>;
}

export const EMPTY_GARAGE = {
  ownerId: null,
  events: [],
  loading: false,
  busy: false,
  pending: 0,
  error: null,
  syncError: null,
  notificationError: null,
} satisfies Partial<GarageState>;
