import { create } from 'zustand';

export interface GarageState {
  ownerId: string | null;
  loading: boolean;
  busy: boolean;
  /** Changes that the backend hasn't got yet. */
  pending: number;
  error: string | null;
  refresh(): Promise<void>;
}

/** The maintenance log of the rider's motorcycles. It keeps no events yet. */
export const useGarageStore = create<GarageState>()(() => ({
  ownerId: null,
  loading: false,
  busy: false,
  pending: 0,
  error: null,
  refresh: async () => {},
}));

export function setGarageAccount(accountId: string | null): void {
  if (useGarageStore.getState().ownerId === accountId) return;
  useGarageStore.setState({ ownerId: accountId, busy: false, pending: 0, error: null });
  if (accountId) void useGarageStore.getState().refresh();
}
