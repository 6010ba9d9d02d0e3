/*
 * Sells and browses listings against a test backend, from drafts with photos to publishing,
 * search, blocks and the end of an account. The calls act for whoever is signed in, so a test
 * changes its point of view with `signIn`; each one begins as igor. One backend serves the whole
 * run and nothing is emptied in between, so the order of the tests counts: the first expects that
 * nothing is published yet, and the last deletes igor. Tests in the middle narrow their reads by
 * id, city or text to keep out listings that earlier ones left.
 */
import sharp from 'sharp';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { readDiagnostics } from '@/lib/diagnostics/journal';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { imageLog, setImages } from '@/test/platform/images';
import { fileExists, listFiles } from '@/test/platform/files';
import { signIn } from '@/test/signIn';

import {
  getListing,
  hasPublishedListings,
  listListingPage,
  publishListing,
  refreshListingPhotos,
  setListingStatus,
} from './classifiedsApi';
import { pickDraftPhotos } from './draftPhotos';
import { draftPhotoDirectory, listDrafts, readDraft, saveDraft } from './drafts';
import type { Listing } from './listing';
import { emptyListingFilters, type ListingFilters } from './listingFilters';

let backend: TestBackend;
let igor: TestRider;
let olga: TestRider;
/**
 * Grows through the whole run, so that no two drafts share an id: the first one ends in
 * 000000000001.
 */
let listings = 0;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  [igor, olga] = [await backend.createRider('Игорь'), await backend.createRider('Ольга')];
  // A real JPEG, because the upload works on its bytes and a cover made from it is measured later.
  // Every picked photo is encoded to this same picture.
  const photo = await sharp({ create: { width: 800, height: 600, channels: 3, background: 'red' } })
    .jpeg()
    .toBuffer();
  setImages({ encode: () => photo.toString('base64') });
});
afterAll(() => backend.close());
beforeEach(() => signIn(igor));
// A trouble that a test has set but not used up would otherwise strike the next test.
afterEach(() => backend.trouble.clear());

/** A draft of the signed-in seller with so many photos from the gallery. */
async function draft(photos: number, change: Partial<Listing> = {}): Promise<Listing> {
  listings += 1;
  const id = `11111111-1111-4111-8111-${String(listings).padStart(12, '0')}`;
  const several = Array.from({ length: photos }, (_, index) => ({
    uri: `picked-${index}`,
    width: 4000,
    height: 3000,
  }));
  // Has to come before the listing is put together, since `pickDraftPhotos` takes its pictures
  // from here.
  setImages({ several });
  // The owner is igor whoever is signed in. `change` comes last and replaces whole fields: with
  // `details: {}` nothing is left of the brand or the year.
  const listing: Listing = {
    id,
    ownerId: igor.id,
    sellerName: 'Игорь',
    title: 'KTM 300 EXC TPI',
    kind: 'goods',
    description: 'Один хозяин, моторесурс 120 часов',
    category: 'Мотоциклы',
    city: 'Клин',
    price: 650_000,
    priceUnit: '',
    photos: await pickDraftPhotos(igor.id, id, 8, () => true),
    status: 'draft',
    hasDraft: false,
    publishedAt: null,
    details: { condition: 'Б/у', brand: 'KTM', model: '300 EXC', year: '2021' },
    ...change,
  };
  await saveDraft(listing);
  return listing;
}

/**
 * Answers the titles of the first page only, in the order of the list.
 */
const search = async (change: Partial<ListingFilters>) =>
  (await listListingPage({ filters: { ...emptyListingFilters, ...change } })).items.map(
    ({ title }) => title,
  );

test('a motorcycle is sold from a bad network, and the buyer sees it all along', async () => {
  expect(await hasPublishedListings()).toBe(false);
  const listing = await draft(3);
  // The gallery's photo is 4000 wide, but the draft keeps one of 1600.
  expect(imageLog().encoded.at(-1)).toMatchObject({ size: { width: 1600 } });

  // The network goes after one photo, and then the server's answer is lost.
  backend.trouble.add('offline', 1, listing.photos[1]!.split('/').at(-1));
  await expect(publishListing(listing)).rejects.toThrow('Повторите попытку');
  // The first one has arrived: it isn't sent again.
  backend.trouble.add('offline', 1, listing.photos[0]!.split('/').at(-1));
  // The server carries this one out, and only its answer is lost. The seller therefore sees a
  // failure although the listing is published.
  backend.trouble.add('lost', 1, 'classifieds_publish');
  await expect(publishListing(listing)).rejects.toThrow('Повторите попытку');
  // After a lost answer the device can't know that the listing is out, so the draft has to stay
  // for another attempt.
  expect(await readDraft(igor.id, listing.id)).toMatchObject({ photos: listing.photos });
  // Sends what the server already has, which must count as a success and not as a conflict. It
  // also shows that the first photo wasn't sent twice: its trouble would have ended the second
  // attempt early and left the lost answer for this one.
  await publishListing(listing);
  expect(await readDraft(igor.id, listing.id)).toBeNull();
  expect(await listFiles(draftPhotoDirectory(igor.id, listing.id))).toEqual([]);
  expect(await hasPublishedListings()).toBe(true);

  // The trouble for the first photo is still waiting, since that photo wasn't sent again.
  backend.trouble.clear();

  await signIn(olga);
  // The link of a cover gets lost on the way.
  backend.trouble.add('lost', 1, 'object/sign');
  // `signedCovers` asks a second time for a link whose answer was lost, so the list comes whole.
  const { items } = await listListingPage({});
  expect(items).toMatchObject([{ id: listing.id, sellerName: 'Игорь', status: 'active' }]);
  const cover = await fetch(items[0]!.photos[0]!);
  // The uploaded picture is 800 by 600; the square shows that the link leads to the cropped cover
  // and not to the full photo.
  expect(await sharp(Buffer.from(await cover.arrayBuffer())).metadata()).toMatchObject({
    width: 320,
    height: 320,
  });
  const found = await getListing(listing.id);
  expect(found?.photos).toHaveLength(3);
  // The last photo is fetched to prove that its file has arrived, not just its path.
  expect((await fetch(found!.photos[2]!)).status).toBe(200);

  await signIn(igor);
  await setListingStatus(listing.id, 'sold');
  await signIn(olga);
  expect((await listListingPage({})).items).toEqual([]);
  // Only the seller may change the status. To another rider a sold listing is simply not
  // available.
  await expect(setListingStatus(listing.id, 'active')).rejects.toThrow('Объявление недоступно');
});

test('what was saved is among the favourites as long as it is for sale', async () => {
  const [listing, helmet] = [await draft(1), await draft(1, { title: 'Шлем' })];
  for (const each of [listing, helmet]) await publishListing(each);
  // Asks for the same two ids each time, so what differs is who is signed in and the status of the
  // first listing.
  const saved = async () =>
    (await listListingPage({ favoriteIds: [listing.id, helmet.id] })).items.map(({ id }) => id);
  for (const status of ['sold', 'paused'] as const) {
    await signIn(igor);
    await setListingStatus(listing.id, status);
    // The seller's own list has it; here nobody could tell it from one that is for sale.
    expect(await saved()).toEqual([helmet.id]);
    await signIn(olga);
    expect(await saved()).toEqual([helmet.id]);
  }
  await signIn(igor);
  await setListingStatus(listing.id, 'active');
  await signIn(olga);
  // The helmet was published later and stays first: a return to sale doesn't move a listing to the
  // top.
  expect(await saved()).toEqual([helmet.id, listing.id]);
});

test('who edits on two devices keeps both versions, and a change of status is none', async () => {
  const listing = await draft(1);
  await publishListing(listing);
  const onPhone = (await getListing(listing.id))!;
  // Both copies carry the revision that was read once, as if two devices had opened the same
  // listing.
  const onTablet = { ...onPhone, price: 600_000 };
  await setListingStatus(listing.id, 'paused');
  // Goes through although the status has changed since the read, so a pause doesn't make an open
  // edit stale. The publish itself does, and the tablet's copy is now behind.
  await publishListing({ ...onPhone, title: 'KTM 300 EXC, торг' });

  await saveDraft(onTablet);
  await expect(publishListing(onTablet)).rejects.toMatchObject({
    name: 'ClassifiedsRevisionConflict',
  });
  // A conflict must not cost the seller the text: the draft keeps the tablet's price.
  expect(await readDraft(igor.id, listing.id)).toMatchObject({ price: 600_000 });
  // The phone's copy still said "active", but publishing an edit leaves the pause as it is.
  expect(await getListing(listing.id)).toMatchObject({
    title: 'KTM 300 EXC, торг',
    status: 'paused',
  });
});

test('a refusal is one whatever its words', async () => {
  // The status 401 has to be enough, as the message is not in the words of the app's own errors.
  const refusal = new Response('{"message": "Invalid credentials"}', { status: 401 });
  const request = jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(refusal);
  await expect(hasPublishedListings()).rejects.toMatchObject({ name: 'ClassifiedsAccessDenied' });
  request.mockRestore();
});

test('the search takes a text letter by letter, and each word counts', async () => {
  // In an SQL pattern "%" and "_" stand for other characters. Taken as a pattern, "50%" would also
  // find the second title.
  const titles = ['Скидка 50% на шлем', 'Ключ на 50', 'Ёмкость_для масла'];
  for (const title of titles) {
    await publishListing(await draft(1, { title, category: 'Инструмент', details: {} }));
  }
  expect(await search({ query: '50%' })).toEqual(['Скидка 50% на шлем']);
  expect(await search({ query: '50' })).toHaveLength(2);
  // The words come in another order, with two spaces between them and "е" for "ё", and the
  // underscore has to match itself.
  expect(await search({ query: 'масла  емкость_' })).toEqual(['Ёмкость_для масла']);
  // Each draft costs 650 000 unless a test says otherwise, so a minimum of one rouble more finds
  // none.
  expect(await search({ category: 'Инструмент', minPrice: '650001' })).toEqual([]);
  // Holds only as long as no earlier test has published a service; the next one adds some.
  expect(await search({ kind: 'service' })).toEqual([]);
});

test('pages follow each other without a gap, and pass over what nobody may see', async () => {
  // Written straight to the table, so no photo file is ever uploaded. The rows lie one microsecond
  // apart: a cursor rounded to milliseconds would skip or repeat some of them. Rows 21 to 45 have
  // no photos, and rows 1 to 20 name a photo that isn't there.
  await backend.db.query(
    `insert into private.listings (id, owner_id, kind, title, description, category, city, price,
       price_unit, photos, details, accepted, published_at)
     select id, $1::uuid, case when n > 20 then 'service' else 'goods' end, 'Лот ' || n, '',
       case when n > 20 then 'Подвеска' else 'Запчасти' end, 'Тверь', n, '',
       case when n > 20 then '{}' else array[$1::text || '/' || id || '/' || id || '.jpg'] end, '{}', '',
       '2020-01-01'::timestamptz + n * interval '1 microsecond'
     from (select n, gen_random_uuid() as id from generate_series(1, 45) n) _`,
    [igor.id],
  );
  await signIn(olga);
  // No other test sells in this city, which keeps their listings out of the counts.
  const tver = { filters: { ...emptyListingFilters, city: 'Тверь' } };
  const first = await listListingPage(tver);
  // The newest come first: rows 45 to 26 fill the first page, and 25 to 21 are the five left that
  // olga may see.
  const second = await listListingPage(tver, first.next);
  // The last twenty have photos that never arrived.
  expect([first.items.length, second.items.length, second.next]).toEqual([
    20,
    5,
    expect.anything(),
  ]);
  // A short or empty page is not the end of the list. `next` says whether to go on.
  expect((await listListingPage(tver, second.next)).items).toEqual([]);
  await signIn(igor);
  // The seller does get the listings with lost photos, with the photos left out.
  expect((await listListingPage(tver, second.next)).items[0]).toMatchObject({ photos: [] });
});

test('whoever is blocked finds nothing of the other one', async () => {
  const listing = await draft(1);
  await publishListing(listing);
  await backend.db.query(
    'insert into public.rider_blocks (blocker_id, blocked_id) values ($1, $2)',
    [igor.id, olga.id],
  );
  await signIn(olga);
  expect((await listListingPage({})).items).toEqual([]);
  // An id that isn't even a UUID is answered like a listing that doesn't exist, not with an error.
  expect(await getListing('5eed')).toBeNull();
  expect(await getListing(listing.id)).toBeNull();
  const path = `${igor.id}/${listing.id}/${listing.photos[0]!.split('/').at(-1)}`;
  // Goes around the app's own functions, so the refusals below come from the server.
  const photos = olga.client.storage.from('classified-photos');
  expect((await photos.createSignedUrl(path, 60)).error?.message).toBe('Object not found');
  // The name is a new one, so the refusal can't be due to a file that is already there.
  expect((await photos.upload(path.replace('.jpg', '1.jpg'), 'x')).error).toBeTruthy();
});

test('nothing is published for another account', async () => {
  const listing = await draft(1);
  // Not awaited, because the account has to change while the publish is under way.
  const publishing = publishListing(listing);
  setSocialAuthIdentity(olga.id);
  await expect(publishing).rejects.toMatchObject({
    name: 'ClassifiedsAccessDenied',
    message: 'Аккаунт изменился',
  });
  await expect(refreshListingPhotos(listing)).rejects.toThrow('Откройте доску из своего профиля');
  await signIn(igor);
  expect(await getListing(listing.id)).toBeNull();
  // The publish failed, so igor finds his draft where he left it.
  expect(await listDrafts(igor.id)).toContainEqual(expect.objectContaining({ id: listing.id }));
});

test('a draft keeps its files as long as it shows them', async () => {
  const listing = await draft(3);
  const [first, second, third] = listing.photos as [string, string, string];
  // Saving deletes the file of the photo that was dropped; a new order of the others does them no
  // harm.
  await saveDraft({ ...listing, photos: [third, first] });
  expect(await Promise.all([first, second, third].map(fileExists))).toEqual([true, false, true]);
  await expect(saveDraft({ ...listing, photos: ['file:///documents/a.jpg'] })).rejects.toThrow(
    'Фото не принадлежит этому черновику',
  );
  let isCurrent = true;
  setImages({ several: [{ uri: 'a', width: 9, height: 9 }] });
  const picking = pickDraftPhotos(igor.id, listing.id, 5, () => isCurrent);
  // Turns false before the pick is done, as when the editor is left. The picked photo is then
  // dropped and leaves no file: the two from the saved draft remain.
  isCurrent = false;
  expect(await picking).toEqual([]);
  expect(await listFiles(draftPhotoDirectory(igor.id, listing.id))).toHaveLength(2);
});

test('a text that nobody should read is refused in words', async () => {
  // The word stands in a detail, so a check of the title and description alone would miss it.
  const listing = await draft(1, { details: { manufacturer: 'хуйня' } });
  await expect(publishListing(listing)).rejects.toThrow('В тексте есть недопустимое выражение');
});

test('a suspended seller reads why nothing is shown any more', async () => {
  const [listing, next] = [await draft(1), await draft(1)];
  // Has to happen before the suspension, which refuses both a new listing and the return of a
  // paused one.
  await publishListing(listing);
  await setListingStatus(listing.id, 'paused');
  await backend.db.query(
    'insert into private.community_members (profile_id, suspended_at) values ($1, now())',
    [igor.id],
  );
  await expect(publishListing(next)).rejects.toThrow('Модератор ограничил');
  await expect(setListingStatus(listing.id, 'active')).rejects.toThrow('Модератор ограничил');
  // Lifts the suspension, since igor goes on selling in the next test.
  await backend.db.query('delete from private.community_members where profile_id = $1', [igor.id]);
});

test('a listing that can not be read hides no other', async () => {
  const [odd, sound] = [await draft(1), await draft(1, { title: 'Шлем' })];
  for (const listing of [odd, sound]) await publishListing(listing);
  // As an earlier server might have it.
  await backend.db.exec(`alter table private.listings drop constraint photos_are_own;
    update private.listings set photos = array[photos] where id = '${odd.id}'`);
  // Olga won't do here: the block from an earlier test still hides all of igor's listings from
  // her. A new rider also has an empty journal, so exactly one event is expected.
  const vera = await backend.createRider('Вера');
  await signIn(vera);
  const { items } = await listListingPage({ favoriteIds: [odd.id, sound.id] });
  expect(items.map(({ title }) => title)).toEqual(['Шлем']);
  // The listing that was passed over is noted in the reader's journal, which may happen after the
  // list is answered.
  await eventually(async () =>
    expect((await readDiagnostics(vera.id)).events).toMatchObject([{ event: 'screen_error' }]),
  );
});

test('the photos of a deleted account go with it', async () => {
  const photos = async () =>
    (await backend.db.query(`select from storage.objects where bucket_id = 'classified-photos'`))
      .rows.length;
  // Without photos from the earlier tests, the zero at the end would prove nothing.
  expect(await photos()).toBeGreaterThan(0);
  await backend.db.query('delete from auth.users where id = $1', [igor.id]);
  await backend.runUpkeep();
  // The whole bucket can be empty because each photo in it was igor's.
  expect(await photos()).toBe(0);
});
