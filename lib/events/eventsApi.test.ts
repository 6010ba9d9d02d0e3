/*
 * Runs changes and reads of events against a test backend and checks what riders get back, with
 * lost answers, refusals and a change of account among the cases. One backend serves the whole
 * run, while two new riders are made before each test and `olga` is signed in; `misha` acts
 * through his own client or after another `signIn`. Failures are planted in `backend.trouble` for
 * a named procedure just before the call that should meet them. Many refusals are compared by
 * their text, so rewording a message for the rider can break a test here.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { signIn } from '@/test/signIn';

import { getAttendance, setGoing } from './attendance';
import type { EventInput } from './event';
import { setEventBookmark, getMyEventIds } from './eventBookmarks';
import {
  decideInvitation,
  getEventGroup,
  invitePerson,
  listEventInvitations,
  removeEventParticipant,
  saveTransport,
  setParticipation,
} from './eventCompany';
import { draftInput, initialDraft } from './eventDraft';
import { getEventCacheRevision } from './eventRevision';
import {
  cancelEvent,
  deleteCancelledEvent,
  getEvent,
  getEventAuthor,
  getEventCount,
  listEvents,
  publishEvent,
  restoreEvent,
  saveEvent,
} from './eventsApi';
import { socialError } from './socialError';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  olga = await backend.createRider('Ольга');
  misha = await backend.createRider('Миша');
  await signIn(olga);
});
afterEach(() => backend.trouble.clear());

/**
 * `other` asks and `rider` accepts, in that order, since an acceptance needs a request to answer.
 * Each step goes through the actor's own client, so the test needn't sign in anybody else for it.
 */
async function befriend(rider: TestRider, other: TestRider): Promise<void> {
  for (const [actor, peer, action] of [
    [other, rider, 'request'],
    [rider, other, 'accept'],
  ] as const) {
    const args = { p_peer: peer.id, p_action: action, p_expected_owner: actor.id };
    expect((await actor.client.rpc('rider_connection', args)).error).toBeNull();
  }
}

/**
 * `changes` are spread last and win over the draft, the start included. Because the start is
 * fixed, two outings made here count as the same meeting in `publishEvent` unless a test moves one
 * of them.
 */
function outing(changes: Partial<EventInput> = {}): EventInput {
  const { input } = draftInput({
    ...initialDraft(),
    title: 'Пески',
    region: 'Ленинградская область',
    city: 'Токсово',
    meeting_area: 'Карьер',
  });
  // Ahead by the server's clock, too.
  return { ...input!, starts_at: '2999-06-05T07:00:00.000Z', ...changes };
}

test('a publication whose answer gets lost is made good with the same draft', async () => {
  const [id, input] = [randomUuid(), outing()];
  backend.trouble.add('lost', 1, 'social_save_event_v2');
  const lost = await saveEvent(id, input).catch(socialError);
  expect(lost).toMatch('используйте этот же черновик');
  // Revision 1 shows that the repeat made no second change: the first call had arrived, and only
  // its answer was missing.
  expect(await saveEvent(id, input)).toMatchObject({ id, revision: 1 });

  // The same id with other contents and no expected revision is a conflict, not a repeat, so the
  // outing that arrived isn't overwritten.
  const other = saveEvent(id, outing({ title: 'Другой выезд' }));
  expect(await other.catch(socialError)).toMatch('Анонс уже изменился');
});

test('a correction after a lost answer changes the outing that did arrive', async () => {
  await befriend(olga, misha);
  const [id, first] = [randomUuid(), outing()];
  const person = { id: misha.id, name: 'Миша', avatar_url: null };
  const people = { invitees: [misha.id], club_people: [person] };
  const corrected = outing({ title: 'Болота', official_url: 'https://velq.example/', ...people });
  backend.trouble.add('lost', 1, 'social_save_event_v2');
  const lost = publishEvent(id, first, null);
  expect(await lost.catch(socialError)).toMatch('используйте этот же черновик');
  // The plain save meets a revision conflict, so `publishEvent` reads what arrived, finds it to be
  // the same author's published meeting and saves again over revision 1, which gives 2. `misha` is
  // missing from the invitees of `first`, so he is invited separately afterwards.
  expect(await publishEvent(id, corrected, first)).toMatchObject({ revision: 2, title: 'Болота' });
  // Events of earlier tests are still on the shared backend, so only those of this test's author
  // are counted.
  expect((await listEvents()).filter((event) => event.author_id === olga.id)).toHaveLength(1);
  expect(await listEventInvitations(id)).toMatchObject([{ profile_id: misha.id }]);

  // Without such an answer it is another outing that has taken the id.
  const other = publishEvent(id, outing({ title: 'Другой выезд' }), null);
  expect(await other.catch(socialError)).toMatch('Анонс уже изменился');
});

test('an event goes its way from publishing to the end', async () => {
  const started = getEventCacheRevision();
  const published = await saveEvent(randomUuid(), outing());
  const edited = await saveEvent(published.id, outing({ title: 'Болота' }), published.revision);
  const cancelled = await cancelEvent(edited);
  const restored = await restoreEvent(cancelled, outing());
  // Each step raises the revision by one: published 1, edited 2, cancelled 3, restored 4. The
  // title is the one passed to the restoration, not the edited one.
  expect(restored).toMatchObject({ status: 'published', title: 'Пески', revision: 4 });
  // A restored event is published again, and `deleteCancelledEvent` refuses it by its status
  // before calling the server.
  await expect(deleteCancelledEvent(restored)).rejects.toThrow('только свой отменённый');
  await deleteCancelledEvent(await cancelEvent(restored));
  expect(await getEvent(published.id)).toBeNull();
  // Six changes succeeded: two saves, two cancellations, a restoration and a deletion. The refused
  // deletion threw before it could invalidate anything.
  expect(getEventCacheRevision()).toBe(started + 6);
});

test('a publication ends with the account that began it', async () => {
  // Not awaited on purpose: `saveEvent` runs up to its first wait at once, so the account of
  // `olga` is already captured when the next statement puts another in its place.
  const saving = saveEvent(randomUuid(), outing());
  // At once, so that the answer comes to another account however fast it is.
  setSocialAuthIdentity(misha.id);
  await expect(saving).rejects.toThrow('Аккаунт изменился. Откройте форму заново.');
  await signIn(null);
  await expect(saveEvent(randomUuid(), outing())).rejects.toThrow('Подтвердите аккаунт');
});

test('a visitor without an account reads events and their authors', async () => {
  const { id } = await saveEvent(randomUuid(), outing());
  await signIn(null);
  expect((await listEvents()).map((event) => event.id)).toContain(id);
  expect(await getEventAuthor(olga.id)).toMatchObject({ name: 'Ольга' });
  expect(await getEventAuthor(misha.id)).toBeNull();
});

// The calls are wrapped in functions because this table is built before `beforeEach` has run, when
// `misha` is still undefined.
test.each([
  ['read invitations', () => listEventInvitations(randomUuid())],
  ['invite a rider', () => invitePerson(randomUuid(), misha.id)],
  ['answer an invitation', () => decideInvitation(randomUuid(), true)],
  ['send a rider away', () => removeEventParticipant(randomUuid(), misha.id)],
])('a visitor without an account can not %s', async (_, work) => {
  await signIn(null);
  await expect(work()).rejects.toThrow('unauthorized');
});

test('whoever goes belongs to the company', async () => {
  const event = await saveEvent(randomUuid(), outing());
  await signIn(misha);
  // An account alone isn't enough to see the company; the same read succeeds below, once the rider
  // is going.
  await expect(getEventGroup(event.id)).rejects.toMatchObject({ message: 'forbidden' });
  await setGoing({ kind: 'event', id: event.id }, true);
  const offer = { mode: 'offer', bike_spaces: 2, passenger_spaces: 1, note: ' Фургон ' } as const;
  await saveTransport(event.id, offer, misha.id);
  await setEventBookmark(event.id, true);
  // Repeated to show that a bookmark is set, not toggled: the event is still saved afterwards and
  // listed once.
  await setEventBookmark(event.id, true);

  expect(await getEventGroup(event.id)).toMatchObject({
    meeting: { event_id: event.id },
    members: [{ name: 'Миша' }],
    transport: [{ profile_id: misha.id, bike_spaces: 2, note: 'Фургон' }],
  });
  expect(await getMyEventIds(misha.id)).toEqual({ saved: [event.id], going: [event.id] });
  // Asking twice for one event gives one entry under one key, with a count of 1.
  const twice = [event, event].map(({ id }) => ({ kind: 'event', id }) as const);
  expect(await getAttendance(twice)).toEqual({
    [`event:${event.id}`]: expect.objectContaining({
      going: true,
      saved: true,
      count: 1,
    }) as object,
  });
});

test('who joins in private is one of the company, but counted only by a public mark', async () => {
  const event = await saveEvent(randomUuid(), outing());
  await signIn(misha);
  backend.trouble.add('lost', 1, 'social_set_participation');
  // The answer to this call is lost, yet the caller still gets a confirmed status instead of an
  // error.
  expect(await setParticipation(event.id, misha.id, true)).toMatchObject({ status: 'going' });
  expect((await getEventGroup(event.id)).members).toHaveLength(1);
  expect(await getEventCount(event.id)).toBe(0);
  await setGoing({ kind: 'event', id: event.id }, true);
  expect(await getEventCount(event.id)).toBe(1);

  backend.trouble.add('offline', 1, 'social_set_participation');
  // Unlike a lost answer, a missing connection reaches the caller as an error. The same call then
  // works once the planted failure is used up.
  await expect(setParticipation(event.id, misha.id, false)).rejects.toMatchObject({
    message: expect.stringContaining('fetch failed') as string,
  });
  expect(await setParticipation(event.id, misha.id, false)).toMatchObject({ status: 'left' });
  // The rider named in the call must be the one signed in, which is `misha` here, so nobody leaves
  // on behalf of another.
  await expect(setParticipation(event.id, olga.id, false)).rejects.toThrow('Аккаунт изменился.');
});

test('an author asks friends to come, and can take that back', async () => {
  const event = await saveEvent(randomUuid(), outing());
  await expect(invitePerson(event.id, misha.id)).rejects.toMatchObject({
    message: 'invite_contacts_only',
  });
  await befriend(olga, misha);
  const statuses = async () => (await listEventInvitations(event.id)).map(({ status }) => status);
  await invitePerson(event.id, misha.id);
  expect(await statuses()).toEqual(['pending']);
  // The third argument takes the invitation back. It stays in the list as revoked instead of
  // disappearing.
  await invitePerson(event.id, misha.id, true);
  expect(await statuses()).toEqual(['revoked']);
});
