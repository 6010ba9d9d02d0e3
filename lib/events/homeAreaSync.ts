import { RiderError, riderText } from '@/lib/backend/failureText';
import { getNotificationPreferences } from '@/lib/notifications/notificationPreferences';
import { getPreferences, type SocialPreferences } from '@/lib/social/preferences';

import { showDiscoveryView, useDiscoveryFilters, type DiscoveryView } from './discoveryView';
import {
  HOME_AREA_CODES,
  homeAreaFromPreferences,
  isDiscoveryAtHome,
  type EventHomeArea,
} from './homeArea';
import { saveHomeAreaPreferences } from './homeAreaApi';
import { moveHome, UNREADABLE, whenInTurn, writeRecord } from './homeAreaDevice';
import { savedWeekendDiscipline } from './homeAreaRecord';
import { useEventHomeArea, type Stay } from './homeAreaState';

/* Brings device and server to the same area. What the rider does meanwhile wins over answers. */

const CONFIRMATION_NOT_STORED = 'Не удалось сохранить подтверждение на устройстве.';
const NOT_SYNCED = 'Не удалось синхронизировать место. Оно сохранено на устройстве.';
const DAMAGED_ON_SERVER = 'Сохранённое место на сервере некорректно. Выберите его заново.';

/** Shows an area that the device has just stored. */
export function showArea(
  owner: Stay,
  area: { homeArea: EventHomeArea | null; pendingSync: boolean },
  view: DiscoveryView,
): void {
  owner.areas += 1;
  const ready = { hydrated: true, storageReady: true, storageError: null, syncError: null };
  useEventHomeArea.setState({ ...area, ...ready });
  showDiscoveryView(view);
}

/** Takes over the server's area, unless the area has changed since `areas`. */
export function adopt(owner: Stay, homeArea: EventHomeArea | null, areas: number): Promise<void> {
  return whenInTurn(owner, async () => {
    if (owner.areas !== areas) return;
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
    const area = { homeArea, pendingSync: false };
    await writeRecord(owner, { ...area, ...followed() });
    if (owner.isCurrent()) showArea(owner, area, followed());
  });
}

export function usableArea(row: SocialPreferences | null): EventHomeArea | null {
  const area = homeAreaFromPreferences(row);
  if (row && !area) throw new RiderError('home_area_damaged', DAMAGED_ON_SERVER);
  return area;
}

/** On a new phone a weekend of a notification shows once there is an area: by the disciplines, too. */
async function pull(owner: Stay, disciplines: Promise<void>): Promise<void> {
  const { areas } = owner;
  const [row] = await Promise.all([getPreferences(owner.id), disciplines]);
  if (owner.isCurrent() && owner.areas === areas) {
    await adopt(owner, usableArea(row), areas);
  }
}

async function push(owner: Stay, homeArea: EventHomeArea): Promise<void> {
  const { areas } = owner;
  const isLatest = () => owner.isCurrent() && owner.areas === areas;
  try {
    await saveHomeAreaPreferences(owner.id, homeArea, isLatest);
  } catch (error) {
    // A newer area is on its way: this one doesn't matter any more.
    if (isLatest()) throw error;
  }
  await whenInTurn(owner, async () => {
    if (!isLatest()) return;
    await writeRecord(owner, { pendingSync: false }, CONFIRMATION_NOT_STORED);
    if (!isLatest()) return;
    useEventHomeArea.setState({ pendingSync: false, storageError: null, syncError: null });
  });
}

const isWaiting = () => useEventHomeArea.getState().pendingSync;

async function exchange(owner: Stay, disciplines: Promise<void>): Promise<string | null> {
  try {
    // Repeats for as long as the rider chooses other areas meanwhile.
    do {
      const { homeArea } = useEventHomeArea.getState();
      await (homeArea && isWaiting() ? push(owner, homeArea) : pull(owner, disciplines));
    } while (owner.isCurrent() && isWaiting());
    return null;
  } catch (error) {
    return riderText(error, HOME_AREA_CODES, NOT_SYNCED);
  }
}

/** The weekends of notifications show these. Left out when others have come since `latest`. */
export function writeDisciplines(
  owner: Stay,
  disciplines: SocialPreferences['disciplines'],
  latest: number,
): Promise<void> {
  return whenInTurn(owner, async () => {
    if (owner.disciplines !== latest) return;
    const { storageReady, storageError } = useEventHomeArea.getState();
    // Written now, the record would lose an area that only can't be read at the moment.
    if (!storageReady) throw new Error(storageError ?? UNREADABLE);
    const weekendDiscipline = savedWeekendDiscipline(disciplines);
    await writeRecord(owner, { weekendDiscipline });
    if (owner.isCurrent()) useEventHomeArea.setState({ weekendDiscipline });
  });
}

/** Another phone of the rider may have changed them. */
async function refreshDisciplines(owner: Stay): Promise<void> {
  const latest = owner.disciplines;
  const { disciplines } = await getNotificationPreferences(owner.id);
  await writeDisciplines(owner, disciplines, latest);
}

async function run(owner: Stay): Promise<void> {
  useEventHomeArea.setState({ syncing: true });
  const disciplines = refreshDisciplines(owner).catch(() => undefined);
  const syncError = await exchange(owner, disciplines);
  await disciplines;
  owner.syncing = undefined;
  if (!owner.isCurrent()) return;
  useEventHomeArea.setState({ syncing: false, syncError });
  // Chosen in the very moment in which all was done.
  if (!syncError && isWaiting()) await synchronize(owner);
}

/** Does nothing while the device's record can't be read. */
export async function synchronize(owner: Stay): Promise<void> {
  if (!owner.isCurrent() || !useEventHomeArea.getState().storageReady) return;
  await (owner.syncing ??= run(owner));
}
