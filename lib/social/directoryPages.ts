import { captureAccount } from '@/lib/account/accountGuard';
import { createScopedQueryCache } from '@/lib/backend/queries';
import type { PickedPlace } from '@/lib/search/pickedPlace';

import {
  getRider,
  listRiders,
  RIDER_PAGE_SIZE,
  type RiderFilters,
  type RiderProfile,
} from './riderApi';

/* The backend knows places as texts only: what belongs to one town is sorted out here. */

export type PlaceScope = 'city' | 'region';

export const EMPTY_RIDER_FILTERS: RiderFilters = {
  search: '',
  region: '',
  discipline: '',
  experience: '',
};

export interface DirectoryPage {
  rows: RiderProfile[];
  /** Counts all that the backend has listed, shown or not. */
  nextOffset: number;
  more: boolean;
}

const MOST_PAGES = 10;
const ownRegions = createScopedQueryCache<string>(60_000);

/** The name search is no filter: it has its own field. */
export function countRiderFilters({ region, discipline, experience }: RiderFilters): number {
  return [region, discipline, experience].filter(Boolean).length;
}

export function directoryPlaceValue(place: PickedPlace, scope: PlaceScope): string {
  return place[scope].trim();
}

const plain = (text: string | null | undefined) => (text ?? '').trim().toLocaleLowerCase('ru');

function isInPlace(rider: RiderProfile, { region, cityRegion }: RiderFilters): boolean {
  if (cityRegion === undefined) return true;
  return plain(rider.city) === plain(region) && plain(rider.region) === plain(cityRegion);
}

/** Reads on until a page is full, for at most ten pages; null once nobody waits for it. */
export async function loadDirectoryPage(
  filters: RiderFilters,
  offset: number,
  isCurrent: () => boolean,
  signal?: AbortSignal,
): Promise<DirectoryPage | null> {
  const page: DirectoryPage = { rows: [], nextOffset: offset, more: true };
  for (let read = 0; read < MOST_PAGES; read += 1) {
    if (!isCurrent()) return null;
    const listed = await listRiders(filters, page.nextOffset, { signal });
    if (!isCurrent()) return null;
    page.rows.push(...listed.filter((rider) => isInPlace(rider, filters)));
    page.nextOffset += listed.length;
    page.more = listed.length === RIDER_PAGE_SIZE;
    if (!page.more || page.rows.length >= RIDER_PAGE_SIZE) break;
  }
  return page;
}

/** Where the rider is from, by the own profile; empty when it doesn't say. */
export async function directoryRegion(ownerId: string): Promise<string> {
  captureAccount(ownerId);
  const request = ownRegions(ownerId, async (signal) => {
    const rider = await getRider(ownerId, { owner: ownerId, signal });
    return rider?.region?.trim() ?? '';
  });
  return request.promise;
}
