import { RiderError, riderText } from '@/lib/backend/failureText';
import { keyValue } from '@/lib/platform/keyValue';
import { takeTurns } from '@/lib/platform/turns';

import { showDiscoveryView, useDiscoveryFilters, type DiscoveryView } from './discoveryView';
import type { DiscoveryFilters } from './discoveryItem';
import {
  HOME_AREA_CODES,
  homeAreaDiscoveryPatch,
  homeAreaFilters,
  type EventHomeArea,
} from './homeArea';
import {
  homeAreaStorageKey,
  mendRadius,
  readEventHomeCache,
  serializeEventHomeCache,
  type EventHomeCache,
} from './homeAreaRecord';
import { currentStay, useEventHomeArea, type Stay } from './homeAreaState';

/* What the device remembers of the home area and of the view, which follows the rider's wishes. */

export const UNREADABLE = 'Не удалось прочитать сохранённое место. Повторите загрузку.';
const VIEW_NOT_STORED = 'Не удалось сохранить условия на устройстве.';

const inTurn = takeTurns();

/** Every step waits for the one before it, and is left out once the account has changed. */
export function whenInTurn(owner: Stay, step: () => Promise<void>): Promise<void> {
  return inTurn(async () => {
    if (owner.isCurrent()) await step();
  });
}

/** Where the rider is stays known, so an order by distance stays possible. */
export function moveHome(filters: DiscoveryFilters, home: EventHomeArea | null): DiscoveryFilters {
  return { ...filters, ...homeAreaDiscoveryPatch(home), sortOrigin: filters.sortOrigin };
}

/** The view that the device remembers, which a weekend of a notification never replaces. */
async function readStoredView(owner: string, homeArea: EventHomeArea | null) {
  const text = await keyValue.getItem(homeAreaStorageKey(owner));
  try {
    if (text) {
      const { filters, viewScope } = readEventHomeCache(mendRadius(text), owner);
      const home = viewScope === 'home' && homeAreaDiscoveryPatch(homeArea);
      return { viewScope, filters: { ...filters, ...home } };
    }
  } catch {
    // A damaged record is as good as none: this write mends it.
  }
  return { viewScope: 'home', filters: homeAreaFilters(homeArea) } as const;
}

/** Writes what is known now, with these changes. A failure shows as `problem`, if there is one. */
export async function writeRecord(
  { id, isCurrent }: Stay,
  changes: Partial<EventHomeCache>,
  problem?: string,
): Promise<void> {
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
  try {
    const view = record.filters.weekendOnly && (await readStoredView(id, record.homeArea));
    const text = serializeEventHomeCache({ ...record, ...view });
    await keyValue.setItem(homeAreaStorageKey(id), text);
  } catch (error) {
    if (!problem) throw error;
    if (isCurrent()) useEventHomeArea.setState({ storageError: problem });
    throw new RiderError('home_area_storage', problem);
  }
}

/** Shows what the device remembers, unless the rider has chosen another view meanwhile. */
export async function readRecord(owner: Stay): Promise<void> {
  const { edits } = useDiscoveryFilters.getState();
  try {
    const text = await keyValue.getItem(homeAreaStorageKey(owner.id));
    if (!owner.isCurrent()) return;
    const record = text ? readEventHomeCache(mendRadius(text), owner.id) : null;
    const { homeArea = null, pendingSync = false, weekendDiscipline = 'all' } = record ?? {};
    // The server is asked next. A new phone knows nothing before, and links wait for it.
    const ready = { hydrated: true, storageReady: true, storageError: null, syncing: true };
    useEventHomeArea.setState({ homeArea, pendingSync, weekendDiscipline, ...ready });
    const view = useDiscoveryFilters.getState();
    if (view.edits === edits) {
      const { filters = homeAreaFilters(null), viewScope = 'home' } = record ?? {};
      showDiscoveryView({ filters, viewScope });
    } else if (view.viewScope === 'home') {
      showDiscoveryView({ ...view, filters: moveHome(view.filters, homeArea) });
    }
  } catch (error) {
    if (!owner.isCurrent()) return;
    const storageError = riderText(error, HOME_AREA_CODES, UNREADABLE);
    useEventHomeArea.setState({ hydrated: true, storageReady: false, storageError });
  }
}

async function storeView(owner: Stay, { filters, viewScope }: DiscoveryView): Promise<void> {
  const { homeArea } = useEventHomeArea.getState();
  const stored = viewScope === 'home' ? moveHome(filters, homeArea) : filters;
  await writeRecord(owner, { filters: stored, viewScope }, VIEW_NOT_STORED);
  if (owner.isCurrent()) useEventHomeArea.setState({ storageError: null });
}

useDiscoveryFilters.subscribe((view, before) => {
  const owner = currentStay();
  const isRidersWish = view.edits !== before.edits && !view.filters.weekendOnly;
  if (!isRidersWish || !owner || !useEventHomeArea.getState().storageReady) return;
  // The state tells of a failure.
  void whenInTurn(owner, () => storeView(owner, view)).catch(() => undefined);
});
