/*
 * Checks the paged feed with its stored copy against a test backend, then the favorites on the
 * device and the merging of drafts with published listings. The tests of the feed share fifty
 * listings, one account and the stored copy, so they depend on order: some start from what an
 * earlier one stored, and whatever a test changes on the server it puts back. Requests are made to
 * fail by count, and time moves by passTime, so expiry needs no real waiting.
 */
import { useAccountState } from '@/lib/account/accountState';
import type { Profile } from '@/lib/account/profile';
import { keyValue } from '@/lib/platform/keyValue';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';
import { signIn } from '@/test/signIn';

import { createListingFavorites } from './favorites';
import type { Listing } from './listing';
import { createListingPages } from './listingPages';
import { ownListings } from './ownListings';

let backend: TestBackend;
let igor: TestRider;
/**
 * Closes the list opened last; it does nothing at first, so afterEach can call it whether or not a
 * test opened one.
 */
let stop = () => {};

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  igor = await backend.createRider('Игорь');
  // Fifty listings make pages of 20, 20 and 10, which the expected lengths 20, 40 and 50 rest on.
  await backend.db.query(
    `insert into private.listings (id, owner_id, kind, title, description, category, city, price_unit,
       photos, details, accepted)
     select gen_random_uuid(), $1, 'service', 'Услуга ' || n, '', 'Подвеска', 'Тверь', '', '{}',
       '{"pricing": "diagnosis"}', '' from generate_series(1, 50) n`,
    [igor.id],
  );
  await signIn(igor);
});
afterAll(() => backend.close());
afterEach(() => {
  stop();
  // A trouble that no request has used up would otherwise hit the next test.
  backend.trouble.clear();
});

/**
 * An empty query is the plain feed, which is stored and read back; a query with a sellerId
 * bypasses the store.
 */
function open(query = {}) {
  const pages = createListingPages(igor.id, query, true);
  stop = pages.start();
  return { ...pages, shown: pages.store.getState };
}
const stored = () => keyValue.getItem(`classifieds-feed-v1:${igor.id}`);

test('goes on after a page that didn’t come, and shows each listing once', async () => {
  const { shown, loadMore, retry } = open();
  await eventually(() => expect(shown()).toMatchObject({ loading: false, hasMore: true }));
  backend.trouble.add('offline', 1, 'classifieds_page');
  loadMore();
  await eventually(() => expect(shown().moreFailed).toBe(true));
  // After a failure loadMore does nothing until retry. A request would set loadingMore at once, so
  // the check needs no wait.
  loadMore();
  expect(shown().loadingMore).toBe(false);
  // The cursor outlived the failure, so retry asks for the second page again and keeps the first.
  retry();
  await eventually(() => expect(shown().items).toHaveLength(40));
  loadMore();
  await eventually(() => expect(shown()).toMatchObject({ hasMore: false, moreFailed: false }));
  expect(new Set(shown().items.map(({ id }) => id)).size).toBe(50);

  setAppActivity('background');
  // Going to the background empties the list at once, and the return starts from the first page:
  // 20 items, not 50.
  expect(shown()).toMatchObject({ items: [], loading: true });
  setAppActivity('active');
  await eventually(() => expect(shown().items).toHaveLength(20));
});

test('a list that didn’t come is there once the network is back', async () => {
  // Also when the first request after that fails as well.
  backend.trouble.add('offline', 2, 'classifieds_page');
  setNetwork('offline');
  // Narrowed to a seller, the list has no stored copy to stand in, so a failure leaves it empty.
  const { shown } = open({ sellerId: igor.id });
  await eventually(() => expect(shown()).toMatchObject({ items: [], failed: true }));
  setNetwork('online');
  // With nothing on show, a new attempt takes the warning away as it starts.
  expect(shown().failed).toBe(false);
  await eventually(() => expect(shown().failed).toBe(true));
  // The second failure is followed by another attempt on the clock, without a call from here.
  passTime(2000);
  await eventually(() => expect(shown()).toMatchObject({ failed: false, hasMore: true }));

  // A line that comes and goes takes nothing from a list that is there.
  const list = shown();
  setNetwork('offline');
  setNetwork('online');
  // The very same object: an answered list isn't asked for again, and its state isn't even set.
  expect(shown()).toBe(list);
});

test('whoever comes back soon finds the place again, without what has gone meanwhile', async () => {
  const { shown, loadMore, start } = open();
  await eventually(() => expect(shown().hasMore).toBe(true));
  loadMore();
  await eventually(() => expect(shown().items).toHaveLength(40));
  const [gone, ...left] = shown().items;
  // Stopping keeps the items in the store, which is what start shows on a return within four
  // minutes.
  stop();
  await backend.db.query(`update private.listings set status = 'paused' where id = $1`, [gone!.id]);
  stop = start();
  // The paused listing is still here, since the old items stand in until the server answers.
  expect(shown().items).toEqual([gone, ...left]);
  // hasMore is false until the list has come as far as it was. Two pages give 40 of the 49 active
  // listings: the 39 that are left, in their order, and one more.
  await eventually(() => expect(shown().hasMore).toBe(true));
  expect(
    shown()
      .items.slice(0, left.length)
      .map(({ id }) => id),
  ).toEqual(left.map(({ id }) => id));
  // Later tests count on all fifty again.
  await backend.db.query(`update private.listings set status = 'active' where id = $1`, [gone!.id]);

  stop();
  // Exactly four minutes is already too late, so start begins with an empty list.
  passTime(240_000);
  stop = start();
  expect(shown()).toMatchObject({ items: [], loading: true });
  await eventually(() => expect(shown().items).toHaveLength(20));
});

test('a warning above a stored feed stays until the server answers', async () => {
  // The copy comes from an earlier test and has to be there before the list opens.
  await eventually(async () => expect(await stored()).toContain('Услуга'));
  backend.trouble.add('offline', 1, 'classifieds_page');
  setNetwork('offline');
  const { shown } = open();
  await eventually(() => expect(shown()).toMatchObject({ failed: true, loading: false }));
  // The stored items fill the list without touching failed, whichever of the two comes first.
  await eventually(() => expect(shown().items).toHaveLength(20));
  setNetwork('online');
  // A new attempt above shown items keeps the warning, or the list would jump; only its answer
  // clears it.
  expect(shown()).toMatchObject({ failed: true, hasMore: false });
  await eventually(() => expect(shown()).toMatchObject({ failed: false, hasMore: true }));
});

test('a stored feed stands in for the server, four minutes at most', async () => {
  await eventually(async () => expect(await stored()).toContain('Услуга'));
  // The copy lasts 240 seconds, so 40 are left: it survives 39 more and goes with the next one.
  passTime(200_000);
  // One failure is for opening, the other for the refresh at the end, when the copy is too old to
  // be shown.
  backend.trouble.add('offline', 2, 'classifieds_page');
  const { shown, refresh } = open();
  await eventually(() => expect(shown()).toMatchObject({ failed: true, loading: false }));
  await eventually(() => expect(shown().items).toHaveLength(20));
  passTime(39_000);
  expect(shown().items).toHaveLength(20);
  passTime(1_000);
  expect(shown()).toMatchObject({ items: [], failed: true, loading: false });
  refresh();
  await eventually(() => expect(shown()).toMatchObject({ items: [], failed: true }));
});

test('a refusal empties the list and the store, and so does another account', async () => {
  const first = open();
  await eventually(() => expect(first.shown().items).toHaveLength(20));
  await eventually(async () => expect(await stored()).not.toBeNull());
  // A refusal differs from a lost connection: the stored copy is deleted instead of standing in.
  await backend.db.exec('revoke execute on function public.classifieds_page from authenticated');
  first.refresh();
  await eventually(() => expect(first.shown()).toMatchObject({ items: [], failed: true }));
  await eventually(async () => expect(await stored()).toBeNull());
  // The right belongs to the shared database, so it is given back before the next request.
  await backend.db.exec('grant execute on function public.classifieds_page to authenticated');

  first.refresh();
  await eventually(async () => expect(await stored()).not.toBeNull());
  await signIn(null);
  // The same rider signs in again, yet the copy stored before signing out is gone.
  await signIn(igor);
  await eventually(async () => expect(await stored()).toBeNull());
});

test('what is saved stays on the device, and a damaged list is never overwritten', () => {
  useAccountState.setState({ profile: { id: igor.id } as Profile });
  const key = `classifieds:favorites:${igor.id}`;
  // Two stores over one key, which must take in each other's writes. The key goes from a to a, b,
  // then b, then b, a, as a repeated toggle removes an id and the next appends it.
  const [feed, page] = [createListingFavorites(igor.id), createListingFavorites(igor.id)];
  page.toggle('a');
  feed.toggle('b');
  page.toggle('a');
  page.toggle('a');
  expect(keyValue.getItemSync(key)).toBe('["b","a"]');
  // feed still has to read what page wrote after its own toggle.
  feed.reload();
  expect(feed.store.getState()).toEqual({ ids: ['b', 'a'], error: '' });

  // Valid JSON, but numbers are no ids: a toggle reports an error and leaves the text as it was.
  keyValue.setItemSync(key, '[1, 2]');
  feed.toggle('c');
  expect(feed.store.getState().error).toBe('Не удалось сохранить избранное на устройстве.');
  expect(keyValue.getItemSync(key)).toBe('[1, 2]');
  feed.reload();
  expect(feed.store.getState()).toEqual({
    ids: [],
    error: 'Не удалось прочитать избранное на устройстве.',
  });
});

test('drafts and what is published make one list', () => {
  const listing = (id: string, publishedAt: string | null = '2026') =>
    ({ id, publishedAt, status: 'active', hasDraft: false }) as Listing;
  const drafts = [listing('new', null), listing('shown'), listing('further')];
  const pages = {
    items: [listing('shown')],
    loading: false,
    failed: false,
    loadingMore: false,
    moreFailed: false,
    hasMore: true,
  };
  const rows = (change = {}) =>
    ownListings(drafts, { ...pages, ...change }).map(
      ({ id, status, hasDraft }) => `${id} ${status} ${hasDraft}`,
    );
  // While more pages are to come, 'further' is left out: it was published, but its page hasn't
  // arrived. 'shown' is on both sides and makes one row, marked as having a draft.
  expect(rows()).toEqual(['new draft false', 'shown active true']);
  expect(rows({ hasMore: false })).toEqual([
    'new draft false',
    'further draft false',
    'shown active true',
  ]);
  // When the pages fail, the drafts alone make up the list, all three of them.
  expect(rows({ failed: true, items: [] })).toHaveLength(3);
});
