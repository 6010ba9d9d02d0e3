import { create } from 'zustand';

import { whileAccount } from '@/lib/account/accountGuard';
import type { AccountIdentity } from '@/lib/account/identity';

import { setDiscoveryHomeArea, showDiscoveryView } from './discoveryView';
import { homeAreaFilters, type EventHomeArea } from './homeArea';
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

const NOTHING_KNOWN: HomeAreaState = {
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

/** The home area of the account. Screens read it; only the `homeArea…` modules change it. */
export const useEventHomeArea = create<HomeAreaState>()(() => NOTHING_KNOWN);
useEventHomeArea.subscribe(({ homeArea }) => setDiscoveryHomeArea(homeArea));

/** The time of one account, from its sign-in to the next change. */
export interface Stay {
  readonly id: string;
  /** False for good once the account has changed. */
  readonly isCurrent: () => boolean;
  loading?: Promise<void>;
  syncing?: Promise<void>;
  /** How often the area has changed: whoever waits for the server compares it. */
  areas: number;
  /** The same for the disciplines of the notifications. */
  disciplines: number;
}

let stay: Stay | null = null;

/** Points the area and the view at an account. What was known of another one is forgotten. */
export function setEventHomeAreaOwner(accountId: AccountIdentity): Stay | null {
  const id = accountId ?? null;
  const { ownerId, hydrated } = useEventHomeArea.getState();
  const isKnown = stay ? stay.isCurrent() : hydrated;
  if (isKnown && ownerId === id) return stay;
  stay = id ? { id, isCurrent: whileAccount(id), areas: 0, disciplines: 0 } : null;
  useEventHomeArea.setState({ ...NOTHING_KNOWN, ownerId: id, hydrated: !id, storageReady: !id });
  showDiscoveryView({ filters: homeAreaFilters(null), viewScope: 'home' });
  return stay;
}

export function currentStay(): Stay | null {
  return stay?.isCurrent() ? stay : null;
}
