/*
 * Exercises outings through rider clients on one shared backend: who may see, join, edit, cancel
 * and invite, and what notifications follow. The author and the friend are connected, while the
 * stranger starts out unconnected, and what a test does to these three stays for the next ones.
 * Requests go through a helper that turns an error answer into an exception, so refusals are
 * checked as rejections. Events are built from one default input with changes laid over it, and
 * saving returns the revision that a later edit or cancellation has to name. Where no call fits,
 * the tests read or write the tables directly.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { createUser } from '@/backend/auth/users';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

const HOUR = 3_600_000;

let backend: TestBackend;
let author: TestRider;
let friend: TestRider;
let stranger: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  author = await backend.createRider('Игорь');
  friend = await backend.createRider('Марина');
  stranger = await backend.createRider('Тимур');
  await befriend(author, friend);
});
afterAll(() => backend.close());

/**
 * The client reports a refusal in its answer. Throwing its message lets a test expect it with
 * toThrow, which matches any part of the text.
 */
async function call(rider: TestRider, name: string, args: object) {
  const { data, error } = await rider.client.rpc(name, args);
  if (error) throw new Error(error.message);
  return data;
}

/**
 * Takes both sides: the request has to exist before the peer can accept it, and each step goes
 * through the client of the rider who takes it.
 */
async function befriend(a: TestRider, b: TestRider): Promise<void> {
  const ask = (rider: TestRider, peer: TestRider, action: string) =>
    call(rider, 'rider_connection', {
      p_peer: peer.id,
      p_action: action,
      p_expected_owner: rider.id,
    });
  await ask(a, b, 'request');
  await ask(b, a, 'accept');
}

/**
 * The start is computed anew on every call, so two calls differ by some milliseconds. A test that
 * repeats a save word for word has to fix starts_at itself. The public coordinates are rounded,
 * 60.15 against 60.1534 for the meeting point, so a leak of the exact place would be noticeable.
 */
const input = (changes: object = {}) => ({
  audience: 'everyone',
  invitees: [],
  kind: 'ride',
  title: 'Токсовские пески',
  description: '',
  region: 'Ленинградская область',
  city: 'Токсово',
  timezone: 'Europe/Moscow',
  public_lat: 60.15,
  public_lng: 30.52,
  location_precision: 'area',
  meeting_lat: 60.1534,
  meeting_lng: 30.5178,
  meeting_details: 'Парковка у шлагбаума',
  meeting_area: 'Карьер за станцией',
  discipline: 'enduro',
  experiences: ['beginner', 'intermediate'],
  pace: 'Спокойный',
  terrain: 'Песок и лесные тропы',
  official_url: null,
  organizer: null,
  gpx_url: null,
  starts_at: new Date(Date.now() + 24 * HOUR).toISOString(),
  duration_minutes: 180,
  ...changes,
});

interface Saved {
  id: string;
  revision: number;
  status: string;
  title: string;
}

/**
 * A null revision publishes a new event, a number edits the one with that revision. The changes
 * are laid over the default input, not over what is stored, so a field left out of an edit goes
 * back to its default.
 */
const save = (
  rider: TestRider,
  id: string,
  changes: object = {},
  revision: number | null = null,
): Promise<Saved> =>
  call(rider, 'social_save_event_v2', {
    p_id: id,
    p_input: input(changes),
    p_expected_revision: revision,
  });

async function publish(changes: object = {}): Promise<Saved> {
  return save(author, randomUuid(), changes);
}

/**
 * The expected owner is the rider who makes the call, not the author of the event: an invited
 * rider passes their own id here.
 */
const owned = (rider: TestRider, event: Saved, args: object = {}) => ({
  p_event_id: event.id,
  p_expected_owner: rider.id,
  ...args,
});
const decide = (rider: TestRider, event: Saved, accept: boolean) =>
  call(rider, 'social_decide_invitation', owned(rider, event, { p_accept: accept }));
const go = (rider: TestRider, event: Saved, going = true) =>
  call(rider, 'calendar_set_going', { p_kind: 'event', p_id: event.id, p_going: going });
/**
 * The default is the revision of the object passed in. After an edit, pass the newer object, or
 * the number is out of date.
 */
const cancel = (event: Saved, revision = event.revision): Promise<Saved> =>
  call(author, 'social_cancel_event', { p_event_id: event.id, p_expected_revision: revision });

/** Notifications of one event, the newest first. */
async function heard(rider: TestRider, event: Saved): Promise<string[]> {
  // The three riders are shared by the tests, so their inboxes also hold news of other events.
  const inbox = (await call(rider, 'social_notification_inbox', {})) as {
    event_id: string;
    kind: string;
  }[];
  return inbox.filter((entry) => entry.event_id === event.id).map((entry) => entry.kind);
}

test('riders hear of outings near their home area', async () => {
  // Returns a function because the rider must have a home area before the event is published,
  // while the inbox can be read only afterwards. The event is declared below and is set by the
  // time the function runs.
  const heardAt = async (latitude: number) => {
    const rider = await backend.createRider();
    await rider.client
      .from('social_preferences')
      .insert({ profile_id: rider.id, ride_latitude: latitude, ride_longitude: 30.5 });
    return () => heard(rider, event);
  };
  // Latitude 60 is 0.15 degrees from the event at 60.15, about 17 km. Latitude 55 is more than
  // five degrees away, over 550 km.
  const [near, far] = [await heardAt(60), await heardAt(55)];
  const event = await publish();
  expect([await near(), await far()]).toEqual([['discovery'], []]);
});

test('a title is one that riders see, be it of two emoji', async () => {
  // Two emoji are two code points but four UTF-16 units, so the length depends on how it is
  // counted.
  expect(await publish({ title: '🔥🔥' })).toMatchObject({ title: '🔥🔥' });
  // Two zero-width spaces and a blank braille cell: three characters, yet nothing to see. A plain
  // count that lets two emoji through would accept them too.
  await expect(publish({ title: '\u200b\u200b\u2800' })).rejects.toThrow('title_check');
});

test('who sees an event, and who knows where it meets', async () => {
  const events = {
    everyone: await publish(),
    friends: await publish({ audience: 'friends' }),
    invite: await publish({ audience: 'invite', invitees: [friend.id] }),
  };
  // This client has no session, so it reads as someone who isn't signed in.
  const visitor = backend.createClient();
  // A row that the client may not read is simply absent from the answer, so the count tells
  // whether it is visible. A failed query counts as zero as well.
  const rows = async (client: TestRider['client'], table: string, id: string) => {
    const column = table === 'social_events' ? 'id' : 'event_id';
    return (await client.from(table).select('*').eq(column, id)).data?.length ?? 0;
  };
  // Collects one line per audience, so a mismatch shows the whole picture at once instead of
  // stopping at the first wrong rider.
  const table: Record<string, string> = {};
  for (const [audience, event] of Object.entries(events)) {
    const seen: string[] = [];
    for (const [name, { client }] of Object.entries({
      author,
      friend,
      stranger,
      visitor: { client: visitor },
    })) {
      const isSeen = await rows(client, 'social_events', event.id);
      const isMet = await rows(client, 'social_event_meetings', event.id);
      if (isSeen) seen.push(isMet ? `${name} knows` : name);
    }
    table[audience] = seen.join(', ');
  }
  // The exact place is in a table of its own. Seeing an event, or even being invited to it,
  // doesn't open that table.
  expect(table).toEqual({
    everyone: 'author knows, friend, stranger, visitor',
    friends: 'author knows, friend',
    invite: 'author knows, friend',
  });

  await decide(friend, events.invite, true);
  // Accepting the invitation is what reveals the place.
  expect(await rows(friend.client, 'social_event_meetings', events.invite.id)).toBe(1);
  // The author isn't listed among the members, just the friend who accepted.
  expect(await call(friend, 'social_event_members', { p_event_id: events.invite.id })).toEqual([
    expect.objectContaining({ profile_id: friend.id, name: 'Марина' }),
  ]);
  // An event open to everyone still doesn't show its members to a rider who hasn't joined.
  await expect(
    call(stranger, 'social_event_members', { p_event_id: events.everyone.id }),
  ).rejects.toThrow('forbidden');
  await expect(go(stranger, events.friends)).rejects.toThrow('forbidden');
});

test('a publication whose answer was lost is repeated without harm, and its id serves nothing else', async () => {
  const id = randomUuid();
  // Both the time and the invitees are fixed here, because a repeat counts as one only if its
  // content is the same.
  const first = { starts_at: input().starts_at, invitees: [friend.id] };
  const published = await save(author, id, first);
  // The repeat returns the stored answer and sends no second invitation.
  expect(await save(author, id, first)).toEqual(published);
  expect(await heard(friend, published)).toEqual(['invitation']);

  // A null revision with a known id and another title isn't a repeat, so it is refused instead of
  // overwriting the event.
  await expect(save(author, id, { ...first, title: 'Другой выезд' })).rejects.toThrow(
    'revision_conflict',
  );
  await expect(save(stranger, id)).rejects.toThrow('forbidden');
  const { revision } = await cancel(published);
  const remove = () =>
    call(
      author,
      'social_delete_cancelled_event',
      owned(author, published, { p_expected_revision: revision }),
    );
  expect(await remove()).toBe(true);
  // Deleting is repeatable too, for the case that the first answer was lost.
  expect(await remove()).toBe(true);
  // The id stays used after the deletion. Otherwise a late repeat of the publication would bring
  // the deleted event back.
  await expect(save(author, id, first)).rejects.toThrow('revision_conflict');
});

test('of two devices only the first changes an event', async () => {
  const event = await publish();
  // The friend has to be coming before the edit, or there would be nobody to tell of the change.
  await go(friend, event);
  const later = { starts_at: new Date(Date.now() + 48 * HOUR).toISOString() };
  const edited = await save(author, event.id, later, event.revision);
  expect(edited.revision).toBe(2);
  // The old revision is accepted here because the content equals the edit already made. It gets
  // the same answer, with revision 2 and no further notification.
  expect(await save(author, event.id, later, event.revision)).toEqual(edited);
  expect(await heard(friend, event)).toEqual(['changed']);

  // Other content with the old revision comes from a device that hasn't seen the edit, so it is
  // refused.
  await expect(save(author, event.id, { title: 'Поздно' }, event.revision)).rejects.toThrow(
    'revision_conflict',
  );
  // The revision is the current one, so it is the rider who is refused. The same goes for the
  // audience below, which can't be changed after publication.
  await expect(save(friend, event.id, {}, edited.revision)).rejects.toThrow('forbidden');
  await expect(save(author, event.id, { audience: 'friends' }, edited.revision)).rejects.toThrow(
    'audience_immutable',
  );
});

test('a cancelled outing comes back with its company', async () => {
  const event = await publish();
  await go(friend, event);
  const cancelled = await cancel(event);
  // Cancelling again with the revision from before the first cancellation returns the same answer.
  expect(await cancel(event)).toEqual(cancelled);
  await expect(go(stranger, event)).rejects.toThrow('event_closed');
  // Editing can't reopen the event, even with the right revision. That takes a call of its own.
  await expect(save(author, event.id, {}, cancelled.revision)).rejects.toThrow('event_closed');

  // Restoring takes a complete input, so the event can come back with another title or time. The
  // revision goes from 1 to 2 on cancelling and to 3 here.
  const restored = await call(author, 'social_restore_event', {
    p_id: event.id,
    p_input: input({ title: 'Всё-таки едем' }),
    p_expected_revision: cancelled.revision,
    p_expected_owner: author.id,
  });
  expect(restored).toMatchObject({ status: 'published', revision: 3, title: 'Всё-таки едем' });
  // The friend is still coming without having to join again, and hears of both steps.
  expect(await call(author, 'social_event_members', { p_event_id: event.id })).toHaveLength(1);
  expect(await heard(friend, event)).toEqual(['restored', 'cancelled']);
  // Revision 3 is the current one, so what stands in the way is the status.
  await expect(
    call(author, 'social_delete_cancelled_event', owned(author, event, { p_expected_revision: 3 })),
  ).rejects.toThrow('event_not_cancelled');
});

test('only who may come is invited, and once', async () => {
  const event = await publish({ audience: 'friends' });
  // The command id names one act of inviting. Passing the same id again makes the call a repeat,
  // and a new one is made up when none is given.
  const invite = (rider: TestRider, people: TestRider[], command = randomUuid()) =>
    call(rider, 'club_invite_event', {
      p_command: command,
      p_event: event.id,
      p_people: people.map(({ id }) => ({ id })),
      p_expected_owner: rider.id,
    });
  await expect(publish({ audience: 'invite' })).rejects.toThrow('invitees_required');
  // The account of an invited rider may be gone by now.
  const gone = randomUuid();
  // The missing account is passed over, since an event for friends doesn't depend on its invitees.
  // With the audience below nobody would be left to see the event, so it is refused.
  await publish({ audience: 'friends', invitees: [friend.id, gone] });
  await expect(publish({ audience: 'invite', invitees: [gone] })).rejects.toThrow(
    'invitees_required',
  );
  await expect(invite(author, [stranger])).rejects.toThrow('friends_only');
  await expect(invite(stranger, [friend])).rejects.toThrow('forbidden');

  const command = randomUuid();
  await invite(author, [friend], command);
  await invite(author, [friend], command);
  // A command id belongs to the people it was first sent with, here the friend, so an empty list
  // under the same id is a conflict.
  await expect(invite(author, [], command)).rejects.toThrow('command_conflict');
  await decide(friend, event, false);
  // Declining uses the invitation up, so it can't be accepted afterwards.
  await expect(decide(friend, event, true)).rejects.toThrow('invitation_unavailable');
});

test('who may not come keeps nobody else from being invited', async () => {
  const [anna, boris] = [await backend.createRider('Анна'), await backend.createRider('Борис')];
  // Both become friends of the friend, who does the inviting. Neither is connected to the author.
  for (const rider of [anna, boris]) await befriend(friend, rider);
  await call(boris, 'rider_connection', {
    p_peer: author.id,
    p_action: 'block',
    p_expected_owner: boris.id,
  });
  const event = await publish();
  await go(friend, event);
  const invite = (people: TestRider[], command = randomUuid()) =>
    call(friend, 'club_invite_event', {
      p_command: command,
      p_event: event.id,
      p_people: people.map(({ id }) => ({ id })),
      p_expected_owner: friend.id,
    });
  const command = randomUuid();
  // The one who can't come is reported by id, and the call still succeeds for the others.
  const answer = { ok: true, left_out: [boris.id] };
  expect(await invite([boris, anna], command)).toEqual(answer);
  // The first answer was lost.
  expect(await invite([boris, anna], command)).toEqual(answer);
  expect([await heard(anna, event), await heard(boris, event)]).toEqual([['invitation'], []]);
  // The same as if the author had sent the rider away: nobody learns of the block.
  await expect(invite([boris])).rejects.toThrow('rider_unavailable');

  // Here the author invites, and knows neither Anna nor Boris. Both are left out, while the event
  // is published and the friend is invited.
  const published = await publish({ invitees: [friend.id, anna.id, boris.id] });
  expect(published).toMatchObject({ left_out: expect.arrayContaining([anna.id, boris.id]) });
  expect(await heard(friend, published)).toEqual(['invitation']);
});

test('the author asks back who was sent away, but nobody who left alone or has a new account', async () => {
  const event = await publish();
  const [anna, boris] = [await backend.createRider('Анна'), await backend.createRider('Борис')];
  for (const rider of [stranger, anna, boris]) await go(rider, event);
  // Anna withdraws before the author removes her, so her own decision is what counts later.
  await go(anna, event, false);
  for (const rider of [stranger, anna, boris]) {
    await call(author, 'social_remove_participant', owned(author, event, { p_peer: rider.id }));
  }
  await boris.client.rpc('chat_request_account_deletion');
  // The same number now belongs to a new account with another id, which was never part of this
  // event.
  const { id } = await createUser(backend.db, { phone: boris.phone, phone_confirm: true });
  const removed = (rider: TestRider) =>
    call(rider, 'social_removed_riders', { p_event_id: event.id });
  // Only the stranger was sent away while still coming. Another rider who asks gets an empty list
  // instead of an error.
  expect([await removed(author), await removed(friend)]).toEqual([[stranger.id], []]);
  const invite = (peer: string) =>
    call(author, 'social_invite_person', owned(author, event, { p_peer: peer, p_revoke: false }));
  // Neither Anna nor the new account of Boris is a contact of the author, and having been removed
  // isn't a reason that applies to them.
  for (const peer of [anna.id, id]) await expect(invite(peer)).rejects.toThrow('contacts_only');
  expect(await invite(stranger.id)).toEqual({ ok: true });
});

test('an outing can be proposed to one rider whom the author does not know yet', async () => {
  const [anna, boris] = [await backend.createRider('Анна'), await backend.createRider('Борис')];
  const propose = (audience: string, ...riders: TestRider[]) =>
    publish({ audience, invitees: riders.map(({ id }) => id) });
  // Anna is unknown to the author, but a single unknown rider is allowed beside a friend.
  const event = await propose('invite', anna, friend);
  expect(await heard(anna, event)).toEqual(['invitation']);
  await decide(anna, event, true);
  // Accepting an earlier invitation didn't make Anna a friend, so an event for friends remains
  // closed to her.
  await expect(propose('friends', anna)).rejects.toThrow('friends_only');
  // Two unknown riders and no friend are refused outright. In an earlier test two such riders were
  // left out, because a friend was invited with them.
  await expect(propose('everyone', anna, boris)).rejects.toThrow('invite_contacts_only');
  await call(anna, 'rider_connection', {
    p_peer: author.id,
    p_action: 'block',
    p_expected_owner: anna.id,
  });
  await expect(propose('everyone', anna)).rejects.toThrow('rider_unavailable');
});

test('the author can ask a rider to stay at home', async () => {
  const event = await publish({ audience: 'invite', invitees: [friend.id] });
  // An invitation has to be accepted through its own call. Marking oneself as going doesn't
  // replace that.
  await expect(go(friend, event)).rejects.toThrow('forbidden');
  await decide(friend, event, true);
  // The input names the author as the owner of the offer. The check below shows that it is stored
  // for the rider who calls.
  await call(friend, 'social_set_transport', {
    p_event_id: event.id,
    p_input: {
      mode: 'offer',
      bike_spaces: 1,
      passenger_spaces: 2,
      note: '',
      profile_id: author.id,
    },
  });
  const offers = await author.client.from('social_transport').select('profile_id');
  expect(offers.data).toEqual([{ profile_id: friend.id }]);

  const remove = (rider: TestRider, peer: TestRider) =>
    call(rider, 'social_remove_participant', owned(rider, event, { p_peer: peer.id }));
  // Taking part doesn't give the right to remove others, least of all the author.
  await expect(remove(friend, author)).rejects.toThrow('forbidden');
  expect(await remove(author, friend)).toEqual({ ok: true });
  await expect(go(friend, event)).rejects.toThrow('forbidden');
  // The offer goes together with the rider, so nobody counts on a seat that no longer exists.
  expect((await author.client.from('social_transport').select('profile_id')).data).toEqual([]);

  const open = await publish();
  await go(friend, open);
  await call(author, 'social_remove_participant', owned(author, open, { p_peer: friend.id }));
  // The same event can be closed for one rider and open for another, so the mark is asked for as
  // each of them.
  const isClosed = async (rider: TestRider) =>
    (await call(rider, 'calendar_attendance', { p_targets: [{ kind: 'event', id: open.id }] }))[0]
      .closed;
  expect([await isClosed(friend), await isClosed(stranger)]).toEqual([true, false]);
  // A new invitation from the author lifts the removal.
  await call(author, 'club_invite_event', {
    p_command: randomUuid(),
    p_event: open.id,
    p_people: [{ id: friend.id }],
    p_expected_owner: author.id,
  });
  expect(await isClosed(friend)).toBe(false);
});

test('attendance tells what each rider may know, also of races', async () => {
  // Race 1 lies far in the future and race 2 in the past, so the expectations don't depend on the
  // day the test runs.
  await backend.db.query(`select public.publish_catalog('races', '{}', $1)`, [
    JSON.stringify([
      { id: 'race-1', title: 'Кубок', start_date: '2999-06-05', status: 'announced' },
      { id: 'race-2', title: 'Прошлый кубок', start_date: '2020-06-05', status: 'announced' },
    ]),
  ]);
  const open = await publish();
  const closed = await publish({ audience: 'invite', invitees: [friend.id] });
  await go(friend, open);
  await go(stranger, open);
  await decide(friend, closed, true);
  await call(friend, 'calendar_set_going', { p_kind: 'race', p_id: 'race-1', p_going: true });
  // A past race can still be saved, but nobody can go to it any more.
  await call(friend, 'calendar_save_race', { p_id: 'race-2', p_saved: true });
  await expect(
    call(friend, 'calendar_set_going', { p_kind: 'race', p_id: 'race-2', p_going: true }),
  ).rejects.toThrow('event_closed');

  const attendance = async (rider: TestRider) => {
    const rows = (await call(rider, 'calendar_attendance', {
      p_targets: [
        { kind: 'event', id: open.id },
        { kind: 'event', id: closed.id },
        { kind: 'race', id: 'race-1' },
        { kind: 'race', id: 'race-2' },
        { kind: 'race', id: 'unknown' },
      ],
    })) as Record<string, unknown>[];
    // The event ids are random, so they are replaced by fixed names. The races keep their ids.
    const names = { [open.id]: 'open', [closed.id]: 'closed' };
    // Each row becomes the count, the number of friends and then the marks that are set. For
    // example, two riders with no friend among them, the viewer being one of the two, give "2 0
    // going public_going".
    return Object.fromEntries(
      rows.map((row) => [
        names[row.id as string] ?? row.id,
        [
          row.count,
          row.friend_count,
          ...['going', 'public_going', 'saved', 'closed'].filter((mark) => row[mark]),
        ].join(' '),
      ]),
    );
  };
  // The friend is going to the closed event, but it reports a count of 0 and no public mark. The
  // unknown race has no row at all.
  expect(await attendance(friend)).toEqual({
    open: '2 0 going public_going',
    closed: '0 0 going',
    'race-1': '1 0 going public_going',
    'race-2': '0 0 saved closed',
  });
  // The friend and the stranger are going to the open event, and one of them is a friend of the
  // author: "2 1". The closed event shows 0 even to its author.
  expect(await attendance(author)).toEqual({
    open: '2 1',
    closed: '0 0',
    'race-1': '1 1',
    'race-2': '0 0 closed',
  });
  // The stranger doesn't get a row with zeros for the closed event but none, as for an id that
  // doesn't exist.
  expect(Object.keys(await attendance(stranger))).not.toContain('closed');

  const members = await call(author, 'calendar_members', {
    p_kind: 'event',
    p_id: open.id,
    p_offset: 0,
  });
  expect(members).toMatchObject([
    { name: 'Марина', is_friend: true },
    { name: 'Тимур', is_friend: false },
  ]);
});

test('the page of a rider tells of plans that others may know', async () => {
  const rider = await backend.createRider('Ольга');
  const open = await publish({ title: 'Открытый выезд' });
  const closed = await publish({ title: 'Закрытый выезд', audience: 'friends' });
  // Olga has to be a friend of the author to join the event for friends. She isn't connected to
  // the friend who looks at her page below.
  await befriend(author, rider);
  await go(rider, open);
  await go(rider, closed);
  const plans = async (viewer: TestRider) => {
    const { items } = (await call(viewer, 'rider_upcoming_plans', {
      p_id: rider.id,
      p_limit: 50,
    })) as { items: { title: string }[] };
    return items.map(({ title }) => title).sort();
  };
  // The friend sees the closed outing through being a friend of its author, not of Olga. The
  // stranger may not see that event, so the plan is left out.
  expect(await plans(friend)).toEqual(['Закрытый выезд', 'Открытый выезд']);
  expect(await plans(stranger)).toEqual(['Открытый выезд']);
});

test('members of a club are invited as such, and the club lists the outing', async () => {
  const club = randomUuid();
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Песок', 'both', 'request')`,
    [club],
  );
  const member = await backend.createRider('Анна');
  for (const [rider, role] of [
    [author, 'owner'],
    [member, 'member'],
  ] as const) {
    // The author and Anna are in the same club but aren't friends, so it is the membership that
    // allows the invitation below.
    await backend.db.query('insert into private.club_members values ($1, $2, $3)', [
      club,
      rider.id,
      role,
    ]);
  }
  // The list of people says through which club a rider is invited, so the membership can be
  // checked when the event is saved.
  const invite = (rider: TestRider) =>
    call(author, 'club_save_event', {
      p_id: randomUuid(),
      p_input: input({ audience: 'invite', invitees: [rider.id] }),
      p_expected_revision: null,
      p_people: [{ id: rider.id, club_id: club }],
    });
  const event = (await invite(member)) as Saved;
  // The stranger isn't in the club. Either message counts as a refusal.
  await expect(invite(stranger)).rejects.toThrow(/blocked|club_members_changed/);
  const { events } = (await call(member, 'club_snapshot', { p_id: club })) as { events: Saved[] };
  // The event was saved without naming the club as its own. It is listed because a member was
  // invited through the club.
  expect(events.map(({ id }) => id)).toEqual([event.id]);
});

test('the outings of a newcomer come round again', async () => {
  const seed = (file: string) => readFileSync(path.join(__dirname, 'seed', file), 'utf8');
  await backend.db.transaction((tx) => tx.exec(seed('01_riders.sql')));
  await backend.db.transaction((tx) => tx.exec(seed('12_events.sql')));
  // Counts just the seeded events, recognised by how their ids begin, since events of other tests
  // are in the same table.
  const ahead = async () => {
    const { rows } = await backend.db.query<{ count: number }>(
      `select count(*)::integer as count from public.social_events
       where id::text like '5eed0012-%' and starts_at > now()`,
    );
    return rows[0]!.count;
  };
  const planted = await ahead();
  // Moves every event in the table, including those of earlier tests. Eighty days are enough to
  // leave no seeded one ahead, as the next check confirms.
  await backend.db.query(
    `update public.social_events set starts_at = starts_at - interval '80 days'`,
  );
  expect(await ahead()).toBe(0);
  // Runs the upkeep steps at once instead of waiting for their schedule.
  await backend.db.query('select public.run_upkeep(step) from private.upkeep_steps');
  expect(await ahead()).toBeGreaterThanOrEqual(planted);
});

test('an outing is open until the midnight after its end, a race until it starts', async () => {
  const closes = async (kind: string, startsAt: string, minutes: number, zone: string) => {
    const { rows } = await backend.db.query<{ at: Date }>(
      'select private.event_closes_at($1, null, $2, $3, $4) as at',
      [kind, startsAt, minutes, zone],
    );
    return rows[0]!.at.toISOString();
  };
  // 10:00 in Moscow, which is three hours ahead of UTC, and 19:00 in Kamchatka, twelve hours
  // ahead.
  const start = '2026-06-05T07:00:00.000Z';
  // Two hours from 10:00 end at 12:00, and the following midnight in Moscow is 21:00 UTC.
  expect(await closes('ride', start, 120, 'Europe/Moscow')).toBe('2026-06-05T21:00:00.000Z');
  // 840 minutes are 14 hours, so this one ends exactly at midnight. That moment counts as part of
  // the new day, and the event stays open for another 24 hours.
  expect(await closes('ride', start, 840, 'Europe/Moscow')).toBe('2026-06-06T21:00:00.000Z');
  // Ends at 21:00 local time, and midnight there is 12:00 UTC. The zone of the event decides, not
  // that of the server.
  expect(await closes('ride', start, 120, 'Asia/Kamchatka')).toBe('2026-06-05T12:00:00.000Z');
  // The duration is ignored for a race.
  expect(await closes('race', start, 120, 'Europe/Moscow')).toBe(start);
});

test('who blocks the author rides elsewhere', async () => {
  const event = await publish();
  await go(stranger, event);
  // The block isn't lifted afterwards, so from here on the stranger and the author can't meet in
  // an event.
  await call(stranger, 'rider_connection', {
    p_peer: author.id,
    p_action: 'block',
    p_expected_owner: stranger.id,
  });
  // Blocking the author withdraws the stranger from the event without a separate call.
  expect(await call(author, 'social_event_members', { p_event_id: event.id })).toEqual([]);
  await expect(go(stranger, event)).rejects.toThrow('forbidden');
});

test('who wants to come hears of it when the author deletes the account', async () => {
  const leaver = await backend.createRider('Пётр');
  const events = [await save(leaver, randomUuid()), await save(leaver, randomUuid())] as const;
  for (const event of events) await go(friend, event);
  // Also when it was called off before, and the rider hasn't looked since.
  await call(leaver, 'social_cancel_event', { p_event_id: events[1].id, p_expected_revision: 1 });
  await backend.db.query('delete from auth.users where id = $1', [leaver.id]);
  // One notification per event: the deletion announces the first event's end, and doesn't repeat
  // what the earlier cancellation had already said of the second.
  for (const event of events) expect(await heard(friend, event)).toEqual(['cancelled']);
});

test('news of an outing do not push each other out', async () => {
  const event = await publish();
  await go(friend, event);
  // Both edits use the same time, so the second changes nothing but the place.
  const starts_at = new Date(Date.now() + 48 * HOUR).toISOString();
  await save(author, event.id, { starts_at, meeting_area: 'У моста' }, 1);
  await save(author, event.id, { starts_at, meeting_area: 'У церкви' }, 2);
  const inbox = (await call(friend, 'social_notification_inbox', {})) as {
    event_id: string;
    body: string;
  }[];
  const news = inbox.filter((entry) => entry.event_id === event.id).map(({ body }) => body);
  // The newest comes first. If the second notification replaced the first, the rider would read of
  // the place and miss the new time.
  expect(news).toEqual([
    'Изменилось место встречи',
    expect.stringMatching(/^Новое время: .*\. Изменилось место встречи$/),
  ]);
});

test('an outing that is moved again and again stops ringing, and every inbox has the latest time', async () => {
  const event = await publish();
  await go(friend, event);
  // Without a device there would be no push to look for.
  await backend.db.query(`insert into private.devices (token, profile_id) values ('moved', $1)`, [
    friend.id,
  ]);
  const rings: boolean[] = [];
  const news = new Set<string>();
  // Every edit raises the revision by one, so the counter is also the revision that the next save
  // has to name.
  for (let revision = 1; revision <= 7; revision += 1) {
    // All before has been heard.
    await backend.db.exec('delete from private.pushes');
    // One hour later on each pass, from 49 to 55 hours ahead, so that every edit is a real change
    // of time.
    const starts_at = new Date(Date.now() + (48 + revision) * HOUR).toISOString();
    await save(author, event.id, { starts_at }, revision);
    // Takes the latest notification of this event and checks whether a push was queued for it.
    const { rows } = await backend.db.query<{ body: string; rings: boolean }>(
      `select body, exists (select from private.pushes where notification_id = n.id) as rings
       from public.social_notifications n
       where recipient_id = $1 and target ->> 'event_id' = $2 order by created_at desc limit 1`,
      [friend.id, event.id],
    );
    rings.push(rows[0]!.rings);
    news.add(rows[0]!.body);
  }
  // Seven different texts: the last two edits are silent, but the inbox still tells their time.
  expect(news.size).toBe(7);
  expect(rings).toEqual([true, true, true, true, true, false, false]);
});

test('a deleted author leaves the chat to those who wrote in it, and nothing else', async () => {
  const [leaver, anna] = [await backend.createRider('Пётр'), await backend.createRider('Анна')];
  // The text carries the id of its writer, so a trace of a deleted account can be found by
  // searching for that id.
  const write = (rider: TestRider, event: Saved) =>
    call(rider, 'messenger_send', {
      p_kind: 'event',
      p_id: event.id,
      p_message_id: randomUuid(),
      p_payload: { v: 2, kind: 'text', text: `Возьму термос. ${rider.id}` },
      p_expected_owner: rider.id,
    });
  const publishAs = (title: string) =>
    save(leaver, randomUuid(), { title, description: `Звоните: ${leaver.id}` });
  // The three differ at the moment of deletion: one is still ahead, one has begun, and in one
  // nobody but its author has written.
  const events = [await publishAs('Завтра'), await publishAs('Уже едем'), await publishAs('Тихо')];
  const [, begun, silent] = events as [Saved, Saved, Saved];
  for (const rider of [leaver, anna]) {
    await call(rider, 'chat_accept_terms', { p_version: '2026-09-06' });
    for (const event of events) {
      await go(rider, event);
      // The author writes in all three events, Anna in the first two.
      if (rider === leaver || event !== silent) await write(rider, event);
    }
  }
  // Set directly, after both riders have joined and written, so that they did so while the event
  // was still ahead.
  await backend.db.query('update public.social_events set starts_at = now() where id = $1', [
    begun.id,
  ]);

  const all = async () => {
    // The left join keeps an event that has no messages, so an event left behind would show up
    // even with an empty chat.
    const { rows } = await backend.db.query<{ title: string }>(
      `select * from public.social_events e left join public.social_messages m on m.event_id = e.id
       where e.id = any ($1) order by title, seq`,
      [events.map(({ id }) => id)],
    );
    return rows;
  };
  await backend.db.query('delete from auth.users where id = $1', [leaver.id]);
  // The lengths must match too, so this also shows that the silent event is gone. The one ahead is
  // cancelled, the one that has begun stays published. The author's messages keep their place in
  // the order but lose their text.
  expect(await all()).toMatchObject([
    { title: 'Завтра', status: 'cancelled', body: '' },
    { title: 'Завтра', body: expect.stringContaining(anna.id) },
    { title: 'Уже едем', status: 'published', body: '' },
    { title: 'Уже едем', body: expect.stringContaining(anna.id) },
  ]);
  // Covers every column of both tables, such as the description and the owner, which the
  // comparison above doesn't name.
  expect(JSON.stringify(await all())).not.toContain(leaver.id);
  expect(await call(stranger, 'messenger_inbox', {})).toEqual([]);
  expect(await call(anna, 'messenger_inbox', {})).toHaveLength(2);
  // The chat of the begun outing still accepts messages although its author no longer exists.
  await write(anna, begun);

  await backend.db.query('delete from auth.users where id = $1', [anna.id]);
  // With Anna gone nobody who wrote is left. What remains of the events has to be gone once upkeep
  // has run.
  await backend.runUpkeep();
  expect(await all()).toEqual([]);
});
