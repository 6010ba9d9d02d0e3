/*
 * Plays through what happens to requests, offers and trips when a guide hides, a client cancels, a
 * price changes, a block appears or an account is deleted. The stories run against one backend
 * that is started once, with `guide` and `other` as guides and `anna` and `boris` as riders. Most
 * of them go through `ask`, `offer` and `accept`, which take a request to an agreed trip. What one
 * test leaves behind is there for the next, so their order matters: the last one deletes Anna and
 * the second guide.
 */
import { randomUUID } from 'node:crypto';

import {
  act,
  anna,
  apply,
  as,
  backend,
  becomeGuide,
  boris,
  confirm,
  dayIn,
  guide,
  inHours,
  newsOf,
  other,
  publishRoute,
  publishTrip,
  refusal,
  request,
  startGuides,
  trip,
  tripInput,
} from '@/test/guides';

import * as api from './api';

/* What two who have agreed on something have when one of them changes their mind, or goes. */

beforeAll(async () => {
  await startGuides();
  await becomeGuide(guide);
  await becomeGuide(other, { title: 'Ольга' });
});
// Nobody asks the same guide all day long, but these stories do.
beforeEach(() => backend.db.query('delete from private.askings'));
afterAll(() => backend.close());

/** Anna asks the guide for a day of her own, for two. */
async function ask(): Promise<string> {
  // The caller chooses the id of the new request, so it can be returned without reading anything
  // back.
  const id = randomUUID();
  await act(anna, 'request_create', id, {
    guide_id: guide.id,
    program_id: await publishRoute(),
    program_revision: 1,
    party_size: 2,
    rentals: 0,
    requested_dates: [dayIn(20)],
    note: '',
  });
  return id;
}

/**
 * `change` is spread last and so overrides any of the terms, also with `undefined`. The revision
 * is read just before saving, as the command names the one it builds on.
 */
async function offer(id: string, change: object = {}): Promise<void> {
  const { data, revision } = await request(guide, id);
  const terms = {
    ...tripInput(data.program_id),
    party_size: 2,
    rentals: 0,
    total_minor: 700_000,
    included: 'Всё',
    excluded: '',
    cancellation: 'За неделю',
    expires_at: inHours(20),
    ...change,
  };
  await act(guide, 'offer_save', id, terms, revision);
}

/** Accepts the offer, and answers the trip. */
async function accept(id: string): Promise<string> {
  // The request is read twice: before accepting for its current revision, and afterwards for the
  // trip that accepting has made.
  await act(anna, 'offer_accept', id, {}, (await request(anna, id)).revision);
  return (await request(anna, id)).event_id!;
}

/**
 * The revision is fetched anew at each call, so hiding and showing can follow each other in one
 * test.
 */
const setHidden = async (isHidden: boolean) => {
  const { revision } = (await as(guide, api.dashboard)).profile!;
  await act(guide, isHidden ? 'profile_hide' : 'profile_show', guide.id, {}, revision);
};

test('a guide who leaves the catalog still goes with those who have asked already', async () => {
  // Both requests and the open trip have to exist before the guide hides, since `ask` is refused
  // from then on, as the end of the test shows.
  const [open, first, second] = [await publishTrip(), await ask(), await ask()];
  await offer(first);
  await setHidden(true);
  expect(await trip(anna, await accept(first))).toMatchObject({ used: 2 });
  await offer(second);
  await accept(second);
  await confirm(await apply(boris, open, 1));
  await expect(ask()).rejects.toMatchObject(refusal('guide_unavailable'));
  // The guide is shown again because later tests call `ask` on the same profile.
  await setHidden(false);
});

test('an agreed trip that its client has cancelled can be taken up again, for the agreed sum', async () => {
  const id = await ask();
  await offer(id);
  const agreed = await accept(id);
  const [first] = (await trip(anna, agreed)).applications;
  await act(anna, 'application_cancel', first!.id, {}, first!.revision);
  // With its client gone the agreed trip isn't opened to others: Boris can't even read it, while
  // Anna can apply again.
  await expect(trip(boris, agreed)).rejects.toMatchObject(refusal('trip_unavailable'));

  const again = await apply(anna, agreed, 2);
  // 700 000 is the `total_minor` of the offer, so the second application keeps the agreed sum.
  expect(again).toMatchObject({ status: 'pending', total_minor: 700_000 });
  await confirm(again);
  expect(await trip(anna, agreed)).toMatchObject({ used: 2, meeting: 'У заправки на выезде' });
});

test('an offer has the clock of a place that phones know', async () => {
  const id = await ask();
  // One name that isn't a zone, one that only looks like a zone, and none at all, which replaces
  // what `offer` would send.
  for (const timezone of ['Moscow3', 'Europe/Atlantis', undefined]) {
    await expect(offer(id, { timezone })).rejects.toMatchObject(refusal('invalid_timezone'));
  }
});

test('a trip costs what its guide was shown', async () => {
  const program = await publishRoute({ price_minor: 100_000 });
  const id = randomUUID();
  // `input` is declared below, which works because `save` is first called after that. Its
  // `program_revision` is 1 unless `change` says otherwise.
  const save = async (change: object) =>
    act(guide, 'trip_save', id, { ...input, ...change }, (await trip(guide, id)).revision);
  const input = tripInput(program, { program_revision: 1 });
  await act(guide, 'trip_save', id, input);
  const application = await apply(anna, id, 1);
  const { data, revision } = await as(guide, () => api.programDetail(program));
  await act(guide, 'program_save', program, { ...data, price_minor: 900_000 }, revision);

  // The guide's form is locked by an application, which is taken back before the guide saves.
  await act(anna, 'application_cancel', application.id, {}, application.revision);
  // Without a named revision the trip keeps the terms it has, so the price stays 100 000 although
  // the route now costs 900 000.
  await save({ program_revision: undefined, meeting: 'У моста' });
  expect((await trip(guide, id)).terms.price_minor).toBe(100_000);
  // This still names revision 1, which the route has left behind; naming revision 2 below takes
  // over the new price.
  await expect(save({})).rejects.toMatchObject(refusal('revision_conflict'));
  await save({ program_revision: 2 });
  expect((await trip(guide, id)).terms.price_minor).toBe(900_000);
});

test('nobody is asked to lead a trip that is off, or to apply where a block stands between', async () => {
  const id = await publishTrip();
  const invite = async () =>
    act(guide, 'leader_invite', id, { peer: other.id }, (await trip(guide, id)).revision);
  await invite();
  // The block is written straight to the table and concerns Boris alone, so the same trip still
  // recruits for Anna.
  await backend.db.query('insert into public.rider_blocks values ($1, $2)', [guide.id, boris.id]);
  expect(await trip(boris, id)).toMatchObject({ recruiting: false });
  expect(await trip(anna, id)).toMatchObject({ recruiting: true });
  await act(guide, 'trip_cancel', id, {}, (await trip(guide, id)).revision);
  // The list must match in length too, so this is the only invitation the second guide may have by
  // now.
  expect((await as(other, api.dashboard)).invitations).toMatchObject([{ status: 'revoked' }]);
});

test('a guide hears of clients and of a second guide who delete their accounts', async () => {
  // Each of the four meets the deletion in another state: an open trip with a confirmed client, a
  // trip with an invited second guide, an unanswered request, and an accepted offer.
  const [open, led, asked, offered] = [
    await publishTrip(),
    await publishTrip(),
    await ask(),
    await ask(),
  ];
  await confirm(await apply(anna, open, 2));
  await offer(offered);
  const agreed = await accept(offered);
  await act(guide, 'leader_invite', led, { peer: other.id }, 1);
  await backend.db.query('delete from auth.users where id = any ($1)', [[anna.id, other.id]]);

  // Only these four must be among the news, since earlier tests may have left others.
  expect((await newsOf(guide)).sort()).toEqual(
    expect.arrayContaining([
      'Второй гид удалил аккаунт',
      'Участник удалил аккаунт: заявка отменена',
      'Участник удалил аккаунт: запрос закрыт',
      'Участник удалил аккаунт: поездка отменена',
    ]),
  );
  // The open trip merely loses Anna's two places and stays published; the one agreed with her
  // alone is cancelled.
  expect(await trip(guide, open)).toMatchObject({ used: 0, event: { status: 'published' } });
  expect(await trip(guide, agreed)).toMatchObject({ event: { status: 'cancelled' } });
  await expect(request(guide, asked)).rejects.toMatchObject(refusal('forbidden'));
});
