import { create } from 'zustand';

import { EMPTY_GARAGE, type GarageState } from './garageState';

export type { GarageState };

/** The maintenance log of the rider's motorcycles. It keeps no events yet. */
export const useGarageStore = create<GarageState>()(() => ({
  ...EMPTY_GARAGE,
  refresh: async () => {},
  commit: async () => {
    throw new Error('Войдите в свой аккаунт.');
  },
}));

export function setGarageAccount(accountId: string | null): void {
  if (useGarageStore.getState().ownerId === accountId) return;
  useGarageStore.setState({ ...EMPTY_GARAGE, ownerId: accountId });
  if (accountId) void useGarageStore.getState().refresh();
}
