import { create } from 'zustand';

import type { EventHomeArea } from './homeArea';
import type { WeekendDiscipline } from './homeAreaRecord';

interface HomeAreaState {
  /** Whose area this is; null while nobody is signed in. */
  ownerId: string | null;
  homeArea: EventHomeArea | null;
  /** The record of this device has been read, whether or not that went well. */
  hydrated: boolean;
  /** The record can be used. */
  storageReady: boolean;
  storageError: string | null;
  syncError: string | null;
  /** The area is saved on the device only. */
  pendingSync: boolean;
  syncing: boolean;
  /** What the weekends of notifications show. */
  weekendDiscipline: WeekendDiscipline;
}

export const NO_HOME_AREA: HomeAreaState = {
  ownerId: null,
  homeArea: null,
  hydrated: false,
  storageReady: false,
  storageError: null,
  syncError: null,
  pendingSync: false,
  syncing: false,
  weekendDiscipline: 'all',
};

/** The home area of the account. Screens read it; only `homeAreaStore` changes it. */
export const useEventHomeArea = create<HomeAreaState>()(() => NO_HOME_AREA);
