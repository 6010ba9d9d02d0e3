import { useEffect } from 'react';

import { whileAccount } from '@/lib/account/accountGuard';
import {
  getSocialAuthIdentity,
  subscribeSocialAuthIdentity,
  type AccountIdentity,
} from '@/lib/account/identity';
import { RiderError, riderText } from '@/lib/backend/failureText';
import { getNotificationPreferences } from '@/lib/notifications/notificationPreferences';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { keyValue } from '@/lib/platform/keyValue';
import { takeTurns } from '@/lib/platform/turns';
import { getPreferences, type SocialPreferences } from '@/lib/social/preferences';

import { showDiscoveryView, useDiscoveryFilters, type DiscoveryView } from './discoveryView';
import type { DiscoveryFilters } from './discoveryItem';
import {
  HOME_AREA_CODES,
  homeAreaDiscoveryPatch,
  homeAreaFilters,
  homeAreaFromPreferences,
  isDiscoveryAtHome,
  normalizeHomeArea,
  type EventHomeArea,
} from './homeArea';
import { saveHomeAreaPreferences } from './homeAreaApi';
import {
  homeAreaStorageKey,
  readEventHomeCache,
  savedWeekendDiscipline,
  serializeEventHomeCache,
  type EventHomeCache,
} from './homeAreaRecord';
import { NO_HOME_AREA, useEventHomeArea } from './homeAreaState';

/*
 * Keeps the home area and the view of the events tab in step with the account: on the device first,
 * then on the server, which other phones of the rider read. What the rider does meanwhile wins over
 * whatever arrives.
 */

const UNREADABLE = 'Не удалось прочитать сохранённое место. Повторите загрузку.';
const VIEW_NOT_STORED = 'Не удалось сохранить условия на устройстве.';
const AREA_NOT_STORED = 'Не удалось сохранить место на устройстве.';
const CONFIRMATION_NOT_STORED = 'Не удалось сохранить подтверждение на устройстве.';
const NOT_SYNCED = 'Не удалось синхронизировать место. Оно сохранено на устройстве.';
const DAMAGED_ON_SERVER = 'Сохранённое место на сервере некорректно. Выберите его заново.';

/** The time of one account, from its sign-in to the next change. */
interface Stay {
  readonly id: string;
  readonly isAccount: () => boolean;
  loading?: Promise<void>;
  syncing?: Promise<void>;
  /** How often the area has changed: whoever waits for the server compares it. */
  areas: number;
  /** The same for the disciplines of the notifications. */
  disciplines: number;
}

let stay: Stay | null = null;
/** Every write of the device's record waits for the one before it. */
const inTurn = takeTurns();

const isCurrent = (candidate: Stay) => candidate === stay && candidate.isAccount();
const textOf = (error: unknown, otherwise: string) => riderText(error, HOME_AREA_CODES, otherwise);
const accountChanged = () => new RiderError('home_area_account', 'Аккаунт изменился');

function followAccount(): Stay | null {
  const id = getSocialAuthIdentity() ?? null;
  if (stay ? isCurrent(stay) : !id && useEventHomeArea.getState().hydrated) return stay;
  stay = id ? { id, isAccount: whileAccount(id), areas: 0, disciplines: 0 } : null;
  useEventHomeArea.setState({ ...NO_HOME_AREA, ownerId: id, hydrated: !id, storageReady: !id });
  showDiscoveryView({ filters: homeAreaFilters(null), viewScope: 'home' });
  return stay;
}

/** The view that the device remembers, which a weekend of a notification never replaces. */
async function readStoredView(owner: string, homeArea: EventHomeArea | null) {
  const text = await keyValue.getItem(homeAreaStorageKey(owner));
  try {
    if (text) {
      const { filters, viewScope } = readEventHomeCache(text, owner);
      const home = viewScope === 'home' && homeAreaDiscoveryPatch(homeArea);
      return { viewScope, filters: { ...filters, ...home } };
    }
  } catch {
    // A damaged record is as good as none: this write mends it.
  }
  return { viewScope: 'home', filters: homeAreaFilters(homeArea) } as const;
}

/** Writes what is known now, with these changes. */
async function writeRecord({ id }: Stay, changes: Partial<EventHomeCache>): Promise<void> {
  const { homeArea, pendingSync, weekendDiscipline } = useEventHomeArea.getState();
  const { filters, viewScope } = useDiscoveryFilters.getState();
  const record: EventHomeCache = {
    version: 1,
    ownerId: id,
    homeArea,
    pendingSync,
    filters,
    viewScope,
    weekendDiscipline,
    weekendDisciplineSource: 'notifications',
    ...changes,
  };
  const view = record.filters.weekendOnly && (await readStoredView(id, record.homeArea));
  const text = serializeEventHomeCache({ ...record, ...view });
  await keyValue.setItem(homeAreaStorageKey(id), text);
}

/** Where the rider is stays known, so an order by distance stays possible. */
function moveHome(filters: DiscoveryFilters, home: EventHomeArea | null): DiscoveryFilters {
  return { ...filters, ...homeAreaDiscoveryPatch(home), sortOrigin: filters.sortOrigin };
}

function goHome(filters: DiscoveryFilters, home: EventHomeArea | null): DiscoveryView {
  const sort = filters.sort === 'distance' ? 'date' : filters.sort;
  return { filters: { ...filters, ...homeAreaDiscoveryPatch(home), sort }, viewScope: 'home' };
}

// What the rider changes ----------------------------------------------------------------------

async function storeView(owner: Stay, { filters, viewScope }: DiscoveryView): Promise<void> {
  if (!isCurrent(owner)) return;
  const { homeArea } = useEventHomeArea.getState();
  const stored = viewScope === 'home' ? moveHome(filters, homeArea) : filters;
  const storageError = await writeRecord(owner, { filters: stored, viewScope }).then(
    () => null,
    () => VIEW_NOT_STORED,
  );
  if (isCurrent(owner)) useEventHomeArea.setState({ storageError });
}

useDiscoveryFilters.subscribe((view, before) => {
  const owner = stay;
  const { hydrated, storageReady } = useEventHomeArea.getState();
  const isRidersWish = view.edits !== before.edits && !view.filters.weekendOnly;
  if (!isRidersWish || !owner || !isCurrent(owner) || !hydrated || !storageReady) return;
  void inTurn(() => storeView(owner, view));
});

/** Brings the view back to the home area; the other filters stay unless they are to be reset. */
export function returnToHomeArea({ resetFilters = false } = {}): void {
  const view = useDiscoveryFilters.getState();
  if (resetFilters) return view.resetFilters();
  const { filters, viewScope } = goHome(view.filters, useEventHomeArea.getState().homeArea);
  view.replaceFilters(filters, viewScope);
}

/**
 * Saves the area on this device, and ends with that: the server learns of it as soon as it can.
 * Fails with a message for the rider.
 */
export async function saveHomeArea(accountId: string, area: EventHomeArea): Promise<void> {
  const homeArea = normalizeHomeArea(area);
  if (getSocialAuthIdentity() !== accountId) throw accountChanged();
  await hydrateEventHomeArea(accountId);
  const owner = stay;
  if (owner?.id !== accountId) throw accountChanged();
  const home = () => goHome(useDiscoveryFilters.getState().filters, homeArea);
  await inTurn(async () => {
    if (!isCurrent(owner)) throw accountChanged();
    try {
      await writeRecord(owner, { homeArea, pendingSync: true, ...home() });
    } catch {
      if (isCurrent(owner)) useEventHomeArea.setState({ storageError: AREA_NOT_STORED });
      throw new RiderError('home_area_storage', AREA_NOT_STORED);
    }
    if (!isCurrent(owner)) throw accountChanged();
    showArea(owner, { homeArea, pendingSync: true });
    showDiscoveryView(home());
  });
  void synchronize(owner);
}

function showArea(
  owner: Stay,
  area: { homeArea: EventHomeArea | null; pendingSync: boolean },
): void {
  owner.areas += 1;
  const ready = { hydrated: true, storageReady: true, storageError: null, syncError: null };
  useEventHomeArea.setState({ ...area, ...ready });
}

// What the device remembers -------------------------------------------------------------------

async function load(owner: Stay): Promise<void> {
  const { edits } = useDiscoveryFilters.getState();
  try {
    const text = await keyValue.getItem(homeAreaStorageKey(owner.id));
    if (!isCurrent(owner)) return;
    const record = text ? readEventHomeCache(text, owner.id) : null;
    const { homeArea = null, pendingSync = false, weekendDiscipline = 'all' } = record ?? {};
    const ready = { hydrated: true, storageReady: true, storageError: null };
    useEventHomeArea.setState({ homeArea, pendingSync, weekendDiscipline, ...ready });
    const view = useDiscoveryFilters.getState();
    if (view.edits === edits) {
      const { filters = homeAreaFilters(null), viewScope = 'home' } = record ?? {};
      showDiscoveryView({ filters, viewScope });
    } else if (view.viewScope === 'home') {
      showDiscoveryView({ ...view, filters: moveHome(view.filters, homeArea) });
    }
    void synchronize(owner);
  } catch (error) {
    if (!isCurrent(owner)) return;
    const storageError = textOf(error, UNREADABLE);
    useEventHomeArea.setState({ hydrated: true, storageReady: false, storageError });
  }
}

/** Reads what this device knows of the account, once, and has it brought up to date. */
export async function hydrateEventHomeArea(accountId: string): Promise<void> {
  if (getSocialAuthIdentity() !== accountId) return;
  const owner = followAccount();
  const { hydrated, storageReady } = useEventHomeArea.getState();
  if (!owner || (hydrated && storageReady)) return;
  owner.loading ??= load(owner).finally(() => {
    owner.loading = undefined;
  });
  await owner.loading;
}

// What the server knows -----------------------------------------------------------------------

/** Takes over the server's area, unless the area has changed since `areas`. */
function adopt(owner: Stay, homeArea: EventHomeArea | null, areas = owner.areas): Promise<void> {
  return inTurn(async () => {
    if (!isCurrent(owner) || owner.areas !== areas) return;
    const known = useEventHomeArea.getState();
    const isKnown = JSON.stringify(known.homeArea) === JSON.stringify(homeArea);
    if (isKnown && known.storageReady && !known.pendingSync) {
      useEventHomeArea.setState({ syncError: null });
      return;
    }
    /** A view at home moves with it, any other one stays. */
    const followed = (): DiscoveryView => {
      const { filters, viewScope } = useDiscoveryFilters.getState();
      const isHome = viewScope === 'home' && isDiscoveryAtHome(filters, known.homeArea);
      return { filters: isHome ? moveHome(filters, homeArea) : filters, viewScope };
    };
    await writeRecord(owner, { homeArea, pendingSync: false, ...followed() });
    if (!isCurrent(owner)) return;
    const view = followed();
    showArea(owner, { homeArea, pendingSync: false });
    showDiscoveryView(view);
  });
}

function usableArea(row: SocialPreferences | null): EventHomeArea | null {
  const area = homeAreaFromPreferences(row);
  if (row && !area) throw new RiderError('home_area_damaged', DAMAGED_ON_SERVER);
  return area;
}

async function pull(owner: Stay): Promise<void> {
  const { areas } = owner;
  const row = await getPreferences(owner.id);
  if (isCurrent(owner) && owner.areas === areas) await adopt(owner, usableArea(row), areas);
}

async function push(owner: Stay, homeArea: EventHomeArea): Promise<void> {
  const { areas } = owner;
  const isLatest = () => isCurrent(owner) && owner.areas === areas;
  try {
    await saveHomeAreaPreferences(owner.id, homeArea, isLatest);
  } catch (error) {
    // A newer area is on its way: this one doesn't matter any more.
    if (isLatest()) throw error;
  }
  await inTurn(async () => {
    if (!isLatest()) return;
    try {
      await writeRecord(owner, { pendingSync: false });
    } catch {
      if (isCurrent(owner)) useEventHomeArea.setState({ storageError: CONFIRMATION_NOT_STORED });
      throw new RiderError('home_area_storage', CONFIRMATION_NOT_STORED);
    }
    if (!isLatest()) return;
    useEventHomeArea.setState({ pendingSync: false, storageError: null, syncError: null });
  });
}

const isWaiting = () => useEventHomeArea.getState().pendingSync;

async function exchange(owner: Stay): Promise<string | null> {
  try {
    // Repeats for as long as the rider chooses other areas meanwhile.
    do {
      const { homeArea } = useEventHomeArea.getState();
      await (homeArea && isWaiting() ? push(owner, homeArea) : pull(owner));
    } while (isCurrent(owner) && isWaiting());
    return null;
  } catch (error) {
    return textOf(error, NOT_SYNCED);
  }
}

type Disciplines = SocialPreferences['disciplines'];

/** Skipped when others have come since `latest`. */
function writeDisciplines(owner: Stay, disciplines: Disciplines, latest: number): Promise<void> {
  return inTurn(async () => {
    if (!isCurrent(owner) || owner.disciplines !== latest) return;
    const { storageReady, storageError } = useEventHomeArea.getState();
    // Written now, the record would lose an area that only can't be read at the moment.
    if (!storageReady) throw new Error(storageError ?? UNREADABLE);
    const weekendDiscipline = savedWeekendDiscipline(disciplines);
    await writeRecord(owner, { weekendDiscipline });
    if (isCurrent(owner)) useEventHomeArea.setState({ weekendDiscipline });
  });
}

/** Another phone of the rider may have changed them. */
async function refreshDisciplines(owner: Stay): Promise<void> {
  const latest = owner.disciplines;
  const { disciplines } = await getNotificationPreferences(owner.id);
  await writeDisciplines(owner, disciplines, latest);
}

async function runSync(owner: Stay): Promise<void> {
  useEventHomeArea.setState({ syncing: true });
  const disciplines = refreshDisciplines(owner).catch(() => undefined);
  const syncError = await exchange(owner);
  await disciplines;
  owner.syncing = undefined;
  if (!isCurrent(owner)) return;
  useEventHomeArea.setState({ syncing: false, syncError });
  // Chosen in the very moment in which all was done.
  if (!syncError && isWaiting()) await synchronize(owner);
}

async function synchronize(owner: Stay): Promise<void> {
  if (isCurrent(owner)) await (owner.syncing ??= runSync(owner));
}

/** For the rider who doesn't want to wait, and for each return to the app. */
export async function retryHomeAreaSync(): Promise<void> {
  const identity = getSocialAuthIdentity();
  if (!identity) return;
  await hydrateEventHomeArea(identity);
  if (stay && useEventHomeArea.getState().storageReady) await synchronize(stay);
}

/** Another screen has read or saved the rider's preferences: their area is the latest. */
export async function adoptSavedHomePreferences(row: SocialPreferences): Promise<void> {
  await hydrateEventHomeArea(row.profile_id);
  const owner = stay;
  if (owner?.id !== row.profile_id) return;
  const area = usableArea(row);
  owner.areas += 1;
  await adopt(owner, area);
}

/** The weekends of notifications show what the rider wants to be notified of. */
export async function adoptNotificationDisciplines(
  accountId: string,
  disciplines: Disciplines,
): Promise<void> {
  await hydrateEventHomeArea(accountId);
  const owner = stay;
  if (owner?.id !== accountId) return;
  owner.disciplines += 1;
  await writeDisciplines(owner, disciplines, owner.disciplines);
}

// The account ---------------------------------------------------------------------------------

function hydrateCurrent(): void {
  const owner = followAccount();
  if (owner) void hydrateEventHomeArea(owner.id);
}
subscribeSocialAuthIdentity(hydrateCurrent);
hydrateCurrent();

/** For screens that show the area: looks for a newer one at each return to the app. */
export function useEventHomeAreaLifecycle(accountId: AccountIdentity): void {
  useEffect(() => {
    if (!accountId) return undefined;
    void hydrateEventHomeArea(accountId);
    return subscribeAppActivity((activity) => {
      const isBack = activity === 'active' && getSocialAuthIdentity() === accountId;
      if (isBack) void retryHomeAreaSync();
    });
  }, [accountId]);
}
