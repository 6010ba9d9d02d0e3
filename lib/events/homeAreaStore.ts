import { useEffect } from 'react';

import {
  getSocialAuthIdentity,
  subscribeSocialAuthIdentity,
  type AccountIdentity,
} from '@/lib/account/identity';
import { RiderError } from '@/lib/backend/failureText';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import type { SocialPreferences } from '@/lib/social/preferences';

import { useDiscoveryFilters, type DiscoveryView } from './discoveryView';
import type { DiscoveryFilters } from './discoveryItem';
import { homeAreaDiscoveryPatch, normalizeHomeArea, type EventHomeArea } from './homeArea';
import { readRecord, whenInTurn, writeRecord } from './homeAreaDevice';
import { setEventHomeAreaOwner, useEventHomeArea, type Stay } from './homeAreaState';
import { adopt, showArea, synchronize, usableArea, writeDisciplines } from './homeAreaSync';

/*
 * What screens do with the home area, and how it follows the account. It is kept on the device first
 * (`homeAreaDevice`), then on the server (`homeAreaSync`), which other phones of the rider read.
 */

const AREA_NOT_STORED = 'Не удалось сохранить место на устройстве.';

/**
 * Reads what this device knows of the account, once, and has it brought up to date. Answers with the
 * account's stay, or with nothing when another one has taken over.
 */
export async function hydrateEventHomeArea(accountId: string): Promise<Stay | null> {
  if (getSocialAuthIdentity() !== accountId) return null;
  const owner = setEventHomeAreaOwner(accountId);
  if (owner && !useEventHomeArea.getState().storageReady) {
    owner.loading ??= readRecord(owner).finally(() => {
      owner.loading = undefined;
      void synchronize(owner);
    });
    await owner.loading;
  }
  return owner?.isCurrent() ? owner : null;
}

function followAccount(): void {
  const identity = getSocialAuthIdentity();
  if (identity) void hydrateEventHomeArea(identity);
  else setEventHomeAreaOwner(null);
}
subscribeSocialAuthIdentity(followAccount);
followAccount();

function goHome(filters: DiscoveryFilters, home: EventHomeArea | null): DiscoveryView {
  const sort = filters.sort === 'distance' ? 'date' : filters.sort;
  return { filters: { ...filters, ...homeAreaDiscoveryPatch(home), sort }, viewScope: 'home' };
}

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
  const owner = await hydrateEventHomeArea(accountId);
  const home = () => goHome(useDiscoveryFilters.getState().filters, homeArea);
  if (owner) {
    await whenInTurn(owner, async () => {
      const saved = { homeArea, pendingSync: true };
      await writeRecord(owner, { ...saved, ...home() }, AREA_NOT_STORED);
      if (owner.isCurrent()) showArea(owner, saved, home());
    });
  }
  if (!owner?.isCurrent()) throw new RiderError('home_area_account', 'Аккаунт изменился');
  void synchronize(owner);
}

/** For the rider who doesn't want to wait, and for each return to the app or the network. */
export async function retryHomeAreaSync(): Promise<void> {
  const identity = getSocialAuthIdentity();
  const owner = identity ? await hydrateEventHomeArea(identity) : null;
  if (owner) await synchronize(owner);
}

/** Another screen has read or saved the rider's preferences: their area is the latest. */
export async function adoptSavedHomePreferences(row: SocialPreferences): Promise<void> {
  const owner = await hydrateEventHomeArea(row.profile_id);
  if (!owner) return;
  const area = usableArea(row);
  owner.areas += 1;
  await adopt(owner, area, owner.areas);
}

/** The weekends of notifications show what the rider wants to be notified of. */
export async function adoptNotificationDisciplines(
  accountId: string,
  disciplines: SocialPreferences['disciplines'],
): Promise<void> {
  const owner = await hydrateEventHomeArea(accountId);
  if (!owner) return;
  owner.disciplines += 1;
  await writeDisciplines(owner, disciplines, owner.disciplines);
}

/** Looks for a newer area now and at each return to the app or the network, until it is stopped. */
export function watchHomeArea(accountId: string): () => void {
  const lookAgain = () => {
    if (getSocialAuthIdentity() === accountId) void retryHomeAreaSync();
  };
  void hydrateEventHomeArea(accountId);
  const stops = [
    subscribeAppActivity((activity) => {
      if (activity === 'active') lookAgain();
    }),
    subscribeNetworkReturn(lookAgain),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** For screens that show the area. */
export function useEventHomeAreaLifecycle(accountId: AccountIdentity): void {
  useEffect(() => (accountId ? watchHomeArea(accountId) : undefined), [accountId]);
}
