import { callBackend } from '@/lib/account/callBackend';
import { fieldsOf, isRecord, listOf } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';
import { readableOf } from '@/lib/diagnostics/readableOf';

import {
  apiError,
  captureBoardAccount,
  ClassifiedsAccessDenied,
  type BoardAccount,
} from './classifiedsAccess';
import { removeDraft } from './drafts';
import type { Listing, ListingKind, PublishedStatus } from './listing';
import { emptyListingFilters, listingFilterError, type ListingFilters } from './listingFilters';
import {
  signedCovers,
  signedPhotos,
  unsignedLink,
  uploadPhoto,
  withFreshLinks,
  type PhotoLinks,
  type SignPhotos,
} from './listingPhotos';

export { ClassifiedsAccessDenied };

const PAGE_SIZE = 20;
const ROWS_AT_ONCE = 60;
const MOST_CHARACTERS = 160;

export interface ListingCursor {
  /** As the server wrote it: it is more exact than a date. */
  publishedAt: string;
  id: string;
}

export interface ListingPage {
  items: Listing[];
  /** Where the following page begins; null after the last one. */
  next: ListingCursor | null;
}

export interface ListingQuery {
  filters?: ListingFilters;
  sellerId?: string;
  favoriteIds?: string[];
  /** Only what the account itself has published, whatever its status. */
  mine?: boolean;
}

/** A listing as the server has it: its photos are paths. */
type ListingRow = Listing & { publishedAt: string };

const isText = (value: unknown): value is string => typeof value === 'string';

function parseRow(data: unknown): ListingRow {
  const row = fieldsOf(data);
  const texts = [row.id, row.owner_id, row.title, row.description, row.category, row.city];
  const { price, photos, details } = row;
  if (
    !texts.every(isText) ||
    !isText(row.published_at) ||
    !(price === null || typeof price === 'number') ||
    !(Array.isArray(photos) && photos.every(isText)) ||
    !(isRecord(details) && Object.values(details).every(isText))
  ) {
    throw new Error('invalid_listing');
  }
  return {
    id: row.id as string,
    ownerId: row.owner_id as string,
    sellerName: isText(row.seller_name) ? row.seller_name : '',
    title: row.title as string,
    kind: row.kind as ListingKind,
    description: row.description as string,
    category: row.category as string,
    city: row.city as string,
    price,
    priceUnit: isText(row.price_unit) ? row.price_unit : '',
    photos,
    status: row.status as PublishedStatus,
    hasDraft: false,
    publishedAt: row.published_at,
    details: details as Record<string, string>,
    revision: row.revision,
  };
}

async function call<Result>(
  account: BoardAccount,
  name: string,
  args: Record<string, unknown>,
  parse: (data: unknown) => Result,
): Promise<Result> {
  account.check();
  try {
    return await callBackend(name, args, parse, { owner: account.id });
  } catch (error) {
    account.check();
    throw apiError(error);
  }
}

const nothing = () => undefined;
const parseRows = listOf(parseRow);
const parseReadable = readableOf(parseRow);

/** The server sends one row more when another page follows. */
function parsePage(answer: unknown): { rows: ListingRow[]; next: ListingCursor | null } {
  const sent = listOf(fieldsOf)(answer);
  const last = sent.length > PAGE_SIZE ? sent[PAGE_SIZE - 1] : undefined;
  return {
    rows: parseReadable(sent.slice(0, PAGE_SIZE)),
    next: last ? { publishedAt: last.published_at as string, id: last.id as string } : null,
  };
}

/**
 * Signs the photos of rows. A seller may have hidden a listing or changed its photos a moment ago:
 * rows of others that miss a photo are loaded once more, and left out when it is still missing.
 */
async function resolveRowPhotos(
  rows: ListingRow[],
  reload: () => Promise<ListingRow[]>,
  account: BoardAccount,
  sign: SignPhotos,
): Promise<{ rows: ListingRow[]; links: PhotoLinks }> {
  const pathsOf = (some: ListingRow[]) => some.flatMap(({ photos }) => photos);
  const links = await sign(pathsOf(rows), account);
  const lacksAccess = ({ ownerId, photos }: ListingRow) =>
    ownerId !== account.id && photos.some((path) => !links.has(path));
  let latest = rows;
  if (rows.some(lacksAccess)) {
    latest = await reload();
    await sign(pathsOf(latest), account, links);
  }
  account.check();
  return { rows: latest.filter((row) => !lacksAccess(row)), links };
}

async function readRows(
  mode: 'one',
  { query = '', sellerId = null, id = null }: Record<string, string | null | undefined>,
): Promise<Listing[]> {
  const account = captureBoardAccount();
  const load = async () => {
    const all: ListingRow[] = [];
    for (let last: ListingRow | undefined; ;) {
      const rows = await call(
        account,
        'classifieds_list',
        {
          p_mode: mode,
          p_query: query?.trim().slice(0, MOST_CHARACTERS),
          p_seller: sellerId,
          p_id: id,
          p_before: last?.publishedAt ?? null,
          p_before_id: last?.id ?? null,
        },
        parseRows,
      );
      all.push(...rows);
      if (rows.length !== ROWS_AT_ONCE) return all;
      last = rows.at(-1);
    }
  };
  const { rows, links } = await resolveRowPhotos(await load(), load, account, signedPhotos);
  return rows.map((row) => ({
    ...row,
    photos: row.photos.map((path) => links.get(path) ?? unsignedLink(path)),
  }));
}

/** Null when there is none, when the account may not see it, or when the link is damaged. */
export async function getListing(id: string): Promise<Listing | null> {
  if (!isUuid(id)) return null;
  const [listing] = await readRows('one', { id });
  return listing ?? null;
}

/** One page of a list; its listings have only a small cover among their photos. */
export async function listListingPage(
  { filters = emptyListingFilters, sellerId, favoriteIds, mine = false }: ListingQuery,
  before: ListingCursor | null = null,
): Promise<ListingPage> {
  const account = captureBoardAccount();
  const wrong = listingFilterError(filters);
  if (wrong) throw new Error(wrong);
  if (favoriteIds?.length === 0) return { items: [], next: null };
  const price = (text: string) => (text === '' ? null : Number(text));

  const pageAfter = async (cursor: ListingCursor | null): Promise<ListingPage> => {
    let next = null as ListingCursor | null;
    const loadCovers = async () => {
      const page = await call(
        account,
        'classifieds_page',
        {
          p_mine: mine,
          p_seller: sellerId ?? null,
          p_favorites: favoriteIds ?? null,
          p_query: filters.query.trim().slice(0, MOST_CHARACTERS),
          p_kind: filters.kind,
          p_category: filters.category,
          p_condition: filters.condition,
          p_city: filters.city.trim(),
          p_min_price: price(filters.minPrice),
          p_max_price: price(filters.maxPrice),
          p_before: cursor?.publishedAt ?? null,
          p_before_id: cursor?.id ?? null,
        },
        parsePage,
      );
      next = page.next;
      return page.rows.map((row) => ({ ...row, photos: row.photos.slice(0, 1) }));
    };
    const covers = await loadCovers();
    const { rows, links } = await resolveRowPhotos(covers, loadCovers, account, signedCovers);
    if (next && next.id === cursor?.id && next.publishedAt === cursor.publishedAt) {
      throw new Error('Не удалось перейти к следующей странице.');
    }
    // Nothing of a full page may be seen: what follows still may.
    if (rows.length === 0 && next) return pageAfter(next);
    const items = rows.map((row) => ({
      ...row,
      photos: row.photos.flatMap((path) => links.get(path) ?? []),
    }));
    return { items, next };
  };
  return pageAfter(before);
}

export async function hasPublishedListings(): Promise<boolean> {
  return call(captureBoardAccount(), 'classifieds_has_published', {}, (answer) => answer === true);
}

/**
 * Publishes a draft, which then goes from this device. After a failure the same call goes on where
 * it stopped: photos that arrived aren't sent again.
 */
export async function publishListing(listing: Listing): Promise<void> {
  const account = captureBoardAccount(listing.ownerId);
  const photos: string[] = [];
  for (const photo of listing.photos) photos.push(await uploadPhoto(photo, listing, account));
  const { id, kind, title, description, category, city, price, priceUnit, details } = listing;
  await call(
    account,
    'classifieds_publish',
    {
      p_expected_owner: account.id,
      p_id: id,
      p_revision: listing.revision ?? null,
      p_data: {
        kind,
        title,
        description,
        category,
        city,
        price,
        price_unit: priceUnit,
        photos,
        details: details ?? {},
      },
    },
    nothing,
  );
  await removeDraft(account.id, id, listing);
}

export async function setListingStatus(id: string, status: PublishedStatus): Promise<void> {
  const account = captureBoardAccount();
  const args = { p_expected_owner: account.id, p_id: id, p_status: status };
  await call(account, 'classifieds_set_status', args, nothing);
}

/** The account's own listing with links that show its photos for another ten minutes. */
export async function refreshListingPhotos(listing: Listing): Promise<Listing> {
  return withFreshLinks(listing, captureBoardAccount(listing.ownerId));
}
