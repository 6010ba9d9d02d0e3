/*
 * Runs the guides' commands and reads against a test backend, as several riders who see and may do
 * different things. Steps of riders go through the client code under their own sign-in; steps of
 * moderators, and jumps in time, go straight to the database. A refusal is recognised by the
 * server's code, and most changes carry the revision read just before, so that a stale one isn't
 * what gets refused. The backend is started once for all tests and nothing here resets it between
 * them: blocks stay, and the last test deletes the guide's account, so tests that need him have to
 * run earlier.
 */
import { randomUUID } from 'node:crypto';

import { getAttendance } from '@/lib/events/attendance';
import { listEvents } from '@/lib/events/eventReads';
import { reportContent } from '@/lib/safety/chatSafety';
import type { TestRider } from '@/test/backend';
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
  PROFILE,
  publishRoute,
  publishTrip,
  refusal,
  request,
  SOCHI,
  startGuides,
  trip,
  tripInput,
} from '@/test/guides';
import { signIn } from '@/test/signIn';

import * as api from './api';
import { execute, type GuideCommand } from './commands';
import { guideError } from './guideError';
import type { OfferTerms } from './records';
import { exactMeetingPoint } from './tripRules';

const KUBAN = { ...SOCHI, city: '', label: 'Краснодарский край' };
/**
 * Leaves the region without its city: a search with this area has to find guides of the towns
 * inside it.
 */
const { cityId: _, city: __, ...kubanArea } = SOCHI.searchArea;

beforeAll(startGuides);
afterAll(() => backend.close());

test('a profile goes to the moderators, back for changes and into the catalog', async () => {
  // Searches as an ordinary rider, since the guide's own view would not prove that others can find
  // him. Only ids are kept, to compare whole results.
  const find = async (area: typeof SOCHI | null, difficulty: '' | 'advanced' = '') =>
    (await as(anna, () => api.directory('игорь', area, difficulty, false, null))).map(
      ({ id }) => id,
    );
  await expect(publishRoute()).rejects.toMatchObject(refusal('moderation_required'));
  await act(guide, 'profile_save_submit', guide.id, PROFILE);
  // Nothing has been approved yet, so there is no published data beside the pending profile.
  expect((await as(guide, api.dashboard)).profile).toMatchObject({ state: 'pending', data: null });
  // Revision 1 is the one that the first submission made. The refusal is therefore about the
  // waiting check, not about a stale revision.
  await expect(act(guide, 'profile_save_submit', guide.id, PROFILE, 1)).rejects.toMatchObject(
    refusal('profile_pending'),
  );
  expect(await find(null)).toEqual([]);

  const changes = (note: string) =>
    backend.db.query('select private.guide_ask_changes($1, $2)', [guide.id, note]);
  // A reason of blanks counts as none; the guide would otherwise be asked for changes without
  // learning which.
  await expect(changes(' ')).rejects.toMatchObject(refusal('reason_required'));
  await changes('Добавьте опыт');
  const { profile } = await as(guide, api.dashboard);
  expect(profile).toMatchObject({ state: 'changes', note: 'Добавьте опыт' });
  expect(await newsOf(guide)).toEqual(['Исправьте анкету: Добавьте опыт']);

  // The revision comes from the dashboard read after the moderators' answer, because their step
  // may have changed it too.
  await act(guide, 'profile_save_submit', guide.id, PROFILE, profile!.revision);
  await backend.db.query('select private.guide_approve($1)', [guide.id]);
  expect(await find(null)).toEqual([guide.id]);
  expect(await find(SOCHI)).toEqual([guide.id]);
  expect(await find({ ...KUBAN, searchArea: kubanArea as never })).toEqual([guide.id]);
  // Only the city differs from the search that found him, so it alone must be enough to leave him
  // out.
  expect(await find({ ...SOCHI, searchArea: { ...SOCHI.searchArea, cityId: '78' } })).toEqual([]);
  await publishRoute();
  // The route is published first, so that the empty result comes from its level and not from a
  // guide without routes.
  expect(await find(null, 'advanced')).toEqual([]);

  // With the current revision the only thing left to refuse is sending the same approved content
  // again.
  const { revision } = (await as(guide, api.dashboard)).profile!;
  await expect(
    act(guide, 'profile_save_submit', guide.id, PROFILE, revision),
  ).rejects.toMatchObject(refusal('profile_already_submitted'));
  await backend.db.query('select private.guide_suspend($1, $2)', [guide.id, 'Жалобы']);
  expect(await find(null)).toEqual([]);
  await expect(publishRoute()).rejects.toMatchObject(refusal('guide_unavailable'));
  await expect(as(anna, () => api.guideDetail(guide.id))).rejects.toMatchObject(
    refusal('guide_unavailable'),
  );
  // Approval also lifts the suspension, and the profile is back in the catalog without being
  // submitted again.
  await backend.db.query('select private.guide_approve($1)', [guide.id]);
  expect(await find(null)).toEqual([guide.id]);
});

test('a damaged link fails like one to a record that nobody has', async () => {
  await signIn(anna);
  for (const read of [api.guideDetail, api.programDetail, api.tripDetail, api.requestDetail]) {
    const unknown = await read(randomUUID()).catch(guideError);
    // The short id is no UUID, so the database could fail on it in another way than on an unknown
    // one. Riders should read the same text for both, which is why the texts are compared and not
    // the errors.
    expect(await read('5eed-0000').catch(guideError)).toBe(unknown);
  }
});

test('a trip fills to the last place; who cancels makes room for the other', async () => {
  const id = await publishTrip();
  expect(await as(anna, listEvents)).toContainEqual(
    expect.objectContaining({ id, management_kind: 'guide', city: 'Сочи' }),
  );
  // Asking takes no place, so both applications are accepted although 4 and 3 together exceed the
  // trip. The sums are in kopecks: 1 250 050 times 2 days makes 2 500 100 a person, hence 10 000
  // 400 for four and 7 500 300 for three.
  const of4 = await apply(anna, id, 4);
  const of3 = await apply(boris, id, 3);
  // Two days, 12 500.50 rubles each.
  expect([of4.total_minor, of3.total_minor]).toEqual([10_000_400, 7_500_300]);
  expect((await trip(anna, id)).coordinate).toBeNull();
  // Two riders have applied by now, but each client sees just their own application.
  expect((await trip(anna, id)).applications).toHaveLength(1);

  await confirm(of4);
  expect(await trip(anna, id)).toMatchObject({ used: 4, meeting: 'У заправки на выезде' });
  expect(await newsOf(anna)).toContain('Гид подтвердил вашу заявку');
  await expect(confirm(of3)).rejects.toMatchObject(refusal('insufficient_capacity'));

  // Read again because confirming has raised the revision; the one in of4 is out of date.
  const [confirmed] = (await trip(anna, id)).applications;
  await act(anna, 'application_cancel', confirmed!.id, {}, confirmed!.revision);
  expect(await trip(anna, id)).toMatchObject({ used: 0, coordinate: null });
  // The application refused for lack of places is still open with its old revision, so the same
  // confirmation works once four places are free.
  await confirm(of3);
  expect((await trip(guide, id)).used).toBe(3);
  // Cards count places, too, not those who have asked for them.
  const onCards = async () => {
    const { [`event:${id}`]: row } = await as(anna, () => getAttendance([{ kind: 'event', id }]));
    return [row?.managed, row?.count];
  };
  expect(await onCards()).toEqual([true, 3]);
  // Made, confirmed and cancelled, the application stands at revision 3. The number is current, so
  // what is refused is cancelling a second time.
  await expect(act(guide, 'application_cancel', confirmed!.id, {}, 3)).rejects.toMatchObject(
    refusal('application_closed'),
  );

  const { revision } = await trip(guide, id);
  await act(guide, 'trip_cancel', id, {}, revision);
  expect(await newsOf(boris)).toContain('Поездка отменена');
  expect(await trip(boris, id)).toMatchObject({
    used: 0,
    event: { status: 'cancelled' },
    applications: [{ status: 'cancelled' }],
  });
  expect(await onCards()).toEqual([true, 0]);
});

test('nobody takes back a place on a trip that has been ridden', async () => {
  const id = await publishTrip();
  // Both apply before the trip is moved into the past; only the first gets a place.
  const [ridden, asked] = [await apply(anna, id, 2), await apply(boris, id, 1)];
  await confirm(ridden);
  /** Two days long. */
  const began = (ago: string) =>
    backend.db.query(
      `update public.social_events set duration_minutes = 2880, starts_at = now() - $2::interval
       where id = $1`,
      [id, ago],
    );
  // Confirming has raised the revision by one since the application was made. Refused attempts
  // leave it alone, so the same number serves until the cancellation succeeds.
  const cancel = (rider: TestRider, application = ridden) =>
    act(rider, 'application_cancel', application.id, {}, application.revision + 1);
  // The trip lasts 2880 minutes, which is 48 hours. Begun 48 hours ago it has just ended; begun 47
  // hours ago, as further below, it still has an hour to go.
  await began('48 hours');
  for (const rider of [anna, guide]) {
    await expect(cancel(rider)).rejects.toMatchObject(refusal('application_closed'));
  }
  // Neither the client nor the guide could free the two places.
  expect(await trip(guide, id)).toMatchObject({ used: 2 });
  // Nobody went on this one.
  await act(boris, 'application_cancel', asked.id, {}, asked.revision);
  // Whoever turns back on the first evening gives the place back.
  await began('47 hours');
  await cancel(anna);
  expect(await trip(guide, id)).toMatchObject({ used: 0 });
});

test('a command acts once, however often it is sent', async () => {
  const id = await publishTrip();
  // Built by hand and sent with execute, because the test needs the very same key several times.
  const command: GuideCommand = {
    key: randomUUID(),
    action: 'apply',
    id,
    input: { party_size: 2, rentals: 0, note: '' },
    revision: 1,
  };
  await signIn(anna);
  expect(await execute(command)).toEqual({ id });
  expect(await execute(command)).toEqual({ id });
  expect((await api.tripDetail(id)).applications).toHaveLength(1);
  // The key is known but the content isn't the same, so the server must not answer as if this were
  // a repeat.
  await expect(execute({ ...command, input: { party_size: 3 } })).rejects.toMatchObject(
    refusal('command_conflict'),
  );
  // Long afterwards the server has forgotten its commands.
  await backend.db.query('delete from private.commands');
  // With its memory of keys gone, the server takes the old command for a new one. The cancelled
  // application still occupies its unique row, so the repeat fails with 23505, a unique violation,
  // instead of applying again. isRefused counts codes that begin with 23 as final.
  const [application] = (await api.tripDetail(id)).applications;
  await act(anna, 'application_cancel', application!.id, {}, 1);
  await expect(execute(command)).rejects.toMatchObject({ code: '23505' });
});

test('the terms of a trip follow the chosen route until somebody applies', async () => {
  const id = await publishTrip();
  const cheap = await publishRoute({ title: 'Прогулка', price_minor: 100_000 });
  const from = await publishRoute({ price_from: true });
  // Reads the revision before every save, so a refusal further down comes from the terms
  // themselves.
  const save = async (program: string, change: object = {}) =>
    act(guide, 'trip_save', id, tripInput(program, change), (await trip(guide, id)).revision);
  // A route priced "from" some sum gives no exact amount to charge a group for.
  await expect(save(from)).rejects.toMatchObject(refusal('exact_price_required'));
  await save(cheap, { starts_at: '2099-01-01T08:00:00Z', ends_at: '2099-01-01T10:00:00Z' }).catch(
    ({ message }: Error) => expect(message).toBe('invalid_dates'),
  );
  // Kept in one object because later saves must repeat the dates exactly; computed anew, they
  // would differ by moments and count as a change of locked terms.
  const times = { starts_at: inHours(300), ends_at: inHours(310) };
  await save(cheap, times);
  const changed = await trip(guide, id);
  expect(changed).toMatchObject({ terms: { price_minor: 100_000 }, event: { title: 'Прогулка' } });

  await confirm(await apply(anna, id, 3));
  // Once somebody has applied, one hour's shift of the start is refused, and so is another route.
  // Capacity may still change, but not to 2 when three places are taken.
  await expect(save(cheap, { starts_at: inHours(301) })).rejects.toMatchObject(
    refusal('trip_terms_locked'),
  );
  await expect(save(from, times)).rejects.toMatchObject(refusal('trip_terms_locked'));
  await expect(save(cheap, { ...times, capacity: 2 })).rejects.toMatchObject(
    refusal('insufficient_capacity'),
  );
  // Having a place isn't enough for an exact point: the guide hasn't set one yet. After the next
  // save the same rider gets the coordinates of the bridge.
  expect(exactMeetingPoint(await trip(anna, id))).toBeNull();
  const bridge = { latitude: 43.61, longitude: 39.81 };
  // Same route and same times, so this passes the lock: places, meeting text and point may be
  // refined after riders have joined.
  await save(cheap, { ...times, capacity: 8, meeting: 'У моста', coordinate: bridge });
  const refined = await trip(anna, id);
  expect(refined).toMatchObject({ capacity: 8, meeting: 'У моста' });
  expect(exactMeetingPoint(refined)).toEqual(bridge);
  // Whoever doesn't go still knows the town only.
  expect(await trip(boris, id)).toMatchObject({
    coordinate: null,
    event: { public_lat: SOCHI.latitude, public_lng: SOCHI.longitude },
  });
});

test('a second guide leads along and takes no place', async () => {
  await becomeGuide(other, { title: 'Ольга' });
  const id = await publishTrip();
  const invite = async () =>
    act(guide, 'leader_invite', id, { peer: other.id }, (await trip(guide, id)).revision);
  await invite();
  // An open invitation is enough to keep the peer from applying; it needn't have been accepted.
  await expect(apply(other, id, 1)).rejects.toMatchObject(refusal('leader_not_client'));
  // The revision here is that of the invitation, not of the trip: 1 when made, 2 after the answer,
  // which the revocation below sends.
  await act(other, 'leader_decide', id, { peer: other.id, decision: 'accept' }, 1);
  expect(await trip(other, id)).toMatchObject({
    used: 0,
    meeting: 'У заправки на выезде',
    leaders: [{ name: 'Ольга', status: 'accepted' }],
  });
  await act(guide, 'leader_invite', id, { peer: other.id, decision: 'revoke' }, 2);
  // The meeting place was visible only through the leader's role and disappears with it. The peer
  // is then free to apply, and that in turn rules out a new invitation.
  expect((await trip(other, id)).meeting).toBeNull();
  await apply(other, id, 1);
  await expect(invite()).rejects.toMatchObject(refusal('client_not_leader'));
});

test('own dates: an offer that ran out is made again, accepted, and all sums agree', async () => {
  const program = await publishRoute({ price_minor: 1_000_000_000, days: 30 });
  const id = randomUUID();
  // All attempts share one id. Refused ones create no request, so the last, valid one can still
  // use it.
  const ask = (change: object = {}) =>
    act(anna, 'request_create', id, {
      guide_id: guide.id,
      program_id: program,
      program_revision: 1,
      party_size: 6,
      rentals: 2,
      requested_dates: [dayIn(20), dayIn(22)],
      note: '',
      ...change,
    });
  await expect(ask({ requested_dates: [dayIn(-3)] })).rejects.toMatchObject(
    refusal('invalid_request_dates'),
  );
  await expect(ask({ requested_dates: ['скоро'] })).rejects.toMatchObject(
    refusal('invalid_request_dates'),
  );
  // The route is at revision 1; a request must name the terms that the rider has actually seen.
  await expect(ask({ program_revision: 2 })).rejects.toMatchObject(refusal('revision_conflict'));
  await ask();
  // 1 000 000 000 kopecks times 30 days times 6 riders makes 180 000 000 000. That is far beyond a
  // 32-bit integer, so the sum also shows that no step on its way narrows it.
  expect((await request(guide, id)).data.total_minor).toBe(180_000_000_000);
  await expect(request(boris, id)).rejects.toMatchObject(refusal('forbidden'));

  // Starts from the sum of the request and its current revision; a test overrides just the term it
  // is about.
  const offer = async (change: Partial<OfferTerms> = {}) => {
    const { data, revision } = await request(guide, id);
    const terms = {
      ...tripInput(program),
      party_size: 6,
      rentals: 2,
      total_minor: data.total_minor!,
      included: 'Всё',
      excluded: 'Бензин',
      cancellation: 'За неделю',
      expires_at: inHours(20),
      ...change,
    };
    await act(guide, 'offer_save', id, terms, revision);
  };
  const accept = async () => act(anna, 'offer_accept', id, {}, (await request(anna, id)).revision);
  await expect(offer({ expires_at: inHours(-1) })).rejects.toMatchObject(refusal('invalid_dates'));
  await offer();
  // The deadline is moved back in the database, since an offer that has already expired is refused
  // when saved.
  await backend.db.query(
    `update private.guide_requests set expires_at = now() - interval '1 second' where id = $1`,
    [id],
  );
  await expect(accept()).rejects.toMatchObject(refusal('offer_expired'));
  // Saving again renews the expired offer. The guide also names a sum of his own, which from here
  // on replaces the calculated one.
  await offer({ total_minor: 150_000_000_050 });
  await accept();

  const accepted = await request(anna, id);
  expect(accepted).toMatchObject({ status: 'accepted', event_id: expect.any(String) });
  const made = await trip(anna, accepted.event_id!);
  // The agreed sum becomes the price of the whole group. It must not be multiplied by six riders
  // or thirty days again, so terms and application show the same 150 000 000 050. Capacity equals
  // the party, leaving no place for others.
  expect(made).toMatchObject({
    used: 6,
    capacity: 6,
    recruiting: false,
    event: { audience: 'invite', management_kind: 'guide' },
    terms: { price_minor: 150_000_000_050, price_unit: 'group', excluded: 'Бензин' },
    applications: [{ status: 'confirmed', party_size: 6, total_minor: 150_000_000_050 }],
  });
  await expect(trip(boris, made.event_id)).rejects.toMatchObject(refusal('trip_unavailable'));
  // The trip was made for one party, so its guide can't open it to further riders either.
  await expect(
    act(guide, 'trip_recruitment', made.event_id, { open: true }, made.revision),
  ).rejects.toMatchObject(refusal('invalid_transition'));
  const { applications, requests } = await as(anna, api.dashboard);
  expect(requests).toMatchObject([{ id, status: 'accepted', guide_name: 'Игорь' }]);
  expect(applications).toContainEqual(expect.objectContaining({ event_id: made.event_id }));
});

test('who opens and closes requests does not ring at a guide’s phone all day', async () => {
  const program = await publishRoute();
  const ask = async () => {
    const id = randomUUID();
    const input = { guide_id: guide.id, program_id: program, program_revision: 1, party_size: 1 };
    const dates = { rentals: 0, requested_dates: [dayIn(20)], note: '' };
    await act(boris, 'request_create', id, { ...input, ...dates });
    await act(boris, 'request_close', id, {}, 1);
  };
  for (let time = 1; time <= 5; time += 1) await ask();
  // All five earlier requests are closed by now, so closed ones must count towards the limit, too.
  await expect(ask()).rejects.toMatchObject(refusal('limit_exceeded'));
});

test('a trip that is called off is heard, however often its guide has changed it before', async () => {
  // Without a registered device there would be nothing to push to, and no notification could ring.
  await backend.db.query('insert into private.devices (token, profile_id) values ($1, $2)', [
    anna.phone,
    anna.id,
  ]);
  const [id, route] = [randomUUID(), await publishRoute()];
  const terms = tripInput(route);
  await act(guide, 'trip_save', id, terms);
  await confirm(await apply(anna, id, 1));
  for (let change = 1; change <= 6; change += 1) {
    // All before has been heard.
    await backend.db.exec('delete from private.pushes');
    const { revision } = await trip(guide, id);
    await act(guide, 'trip_save', id, { ...terms, meeting: `У столба ${change}` }, revision);
  }
  // The last change came after the pushes were cleared and left none, so the guide's edits had
  // already gone quiet. The cancellation has to ring all the same.
  await act(guide, 'trip_cancel', id, {}, (await trip(guide, id)).revision);
  const { rows } = await backend.db.query(
    `select body, exists (select from private.pushes where notification_id = n.id) as rings
     from public.social_notifications n where recipient_id = $1 and target ->> 'guide_target_id' = $2
     order by created_at desc`,
    [anna.id, id],
  );
  // Six changes leave a single notification instead of six. The confirmation shows false because
  // its push was deleted in the first round, not because it was silent.
  expect(rows).toEqual([
    { body: 'Поездка отменена', rings: true },
    { body: 'Гид уточнил детали поездки', rings: false },
    { body: 'Гид подтвердил вашу заявку', rings: false },
  ]);
});

test('photos are seen by riders once they belong to something published', async () => {
  const path = `${guide.id}/${randomUUID()}.jpg`;
  const photos = guide.client.storage.from('guide-photos');
  // No file lies under this path yet, and a route may not refer to a photo that doesn't exist.
  await expect(publishRoute({ photos: [path] })).rejects.toMatchObject(refusal('invalid_photo'));
  const file = new Blob([new Uint8Array(200)], { type: 'image/jpeg' });
  expect((await photos.upload(path, file, { contentType: 'image/jpeg' })).error).toBeNull();
  // Uploading alone shows the photo to nobody else; the route that names it makes it readable for
  // other riders.
  await expect(as(anna, () => api.photoUrl(path))).rejects.toBeTruthy();
  await publishRoute({ photos: [path] });
  expect(await as(anna, () => api.photoUrl(path))).toContain(path);
  // Paths begin with the owner's id, and another rider can't write below it.
  const stolen = await anna.client.storage
    .from('guide-photos')
    .upload(`${guide.id}/${randomUUID()}.jpg`, file, { contentType: 'image/jpeg' });
  expect(stolen.error).not.toBeNull();
});

test('a block ends what two riders still talk about, but no confirmed place', async () => {
  // Two trips, to compare an application still waiting with a confirmed one under the same block.
  const [open, agreed] = [await publishTrip(), await publishTrip()];
  await apply(boris, open, 1);
  await confirm(await apply(boris, agreed, 1));
  await backend.db.query(
    'insert into public.rider_blocks (blocker_id, blocked_id) values ($1, $2)',
    [boris.id, guide.id],
  );
  const { applications } = await as(boris, api.dashboard);
  const statusOf = (id: string) => applications.find(({ event_id }) => event_id === id)?.status;
  expect([statusOf(open), statusOf(agreed)]).toEqual(['withdrawn', 'confirmed']);
  expect((await trip(boris, agreed)).used).toBe(1);
  // The block also hides the guide from the catalog and closes his page, even though the agreed
  // trip remains.
  expect(await as(boris, () => api.directory('игорь', null, '', false, null))).toEqual([]);
  await expect(as(boris, () => api.guideDetail(guide.id))).rejects.toMatchObject(
    refusal('guide_unavailable'),
  );
});

test('nobody leads along with a guide whom they have blocked', async () => {
  // One invitation is accepted before the block and the other is still open, as the block has to
  // end both.
  const trips = [await publishTrip(), await publishTrip()] as const;
  for (const id of trips) {
    await act(guide, 'leader_invite', id, { peer: other.id }, (await trip(guide, id)).revision);
  }
  const accept = (id: string) =>
    act(other, 'leader_decide', id, { peer: other.id, decision: 'accept' }, 1);
  await accept(trips[0]);
  await backend.db.query(
    'insert into public.rider_blocks (blocker_id, blocked_id) values ($1, $2)',
    [guide.id, other.id],
  );
  // The accepted leader has lost the meeting place, which shows that the role is over.
  expect((await trip(other, trips[0])).meeting).toBeNull();
  await expect(accept(trips[1])).rejects.toMatchObject(refusal('invalid_transition'));
});

test('a suspended guide publishes nothing, but calls off and gives places back', async () => {
  const id = await publishTrip();
  const application = await apply(anna, id, 2);
  // The time is put into the statement as SQL, because now() as a parameter would be mere text. It
  // takes only the two constants below.
  const suspend = (time: string) =>
    backend.db.query(
      `update private.community_members set suspended_at = ${time} where profile_id = $1`,
      [guide.id],
    );
  await suspend('now()');
  await expect(confirm(application)).rejects.toMatchObject(refusal('forbidden_while_suspended'));
  // The refused confirmation hasn't touched the application, so revision 1 still holds.
  await act(guide, 'application_decide', application.id, { decision: 'decline' }, 1);
  await act(guide, 'trip_cancel', id, {}, (await trip(guide, id)).revision);
  await suspend('null');
  expect((await trip(anna, id)).event.status).toBe('cancelled');
});

test('moderators take a reported route away from riders', async () => {
  const id = await publishRoute({ title: 'Спорный маршрут' });
  await as(anna, () => reportContent('guide_program', id, 'spam'));
  const { rows } = await backend.db.query<{ snapshot: string }>(
    `select snapshot from private.reports where target_id = $1`,
    [id],
  );
  // The report keeps its own copy of the content, so moderators can judge what was reported
  // whatever becomes of the route.
  expect(rows[0]?.snapshot).toContain('Спорный маршрут');
  await backend.db.query(`select private.remove_reported_content('guide_program', $1)`, [id]);
  await expect(as(anna, () => api.programDetail(id))).rejects.toMatchObject(
    refusal('program_unavailable'),
  );
  // The owner can still open the route and sees that it is suspended, while for riders it is
  // unavailable.
  expect(await as(guide, () => api.programDetail(id))).toMatchObject({ suspended: true });
});

test('who hasn’t read of a cancellation still does when the guide’s account is gone', async () => {
  const id = await publishTrip();
  await apply(anna, id, 1);
  await act(guide, 'trip_cancel', id, {}, (await trip(guide, id)).revision);
  // Deleting the account takes the guide's data along. The notification belongs to its recipient
  // and has to outlast that, still pointing to the trip.
  await backend.db.query('delete from auth.users where id = $1', [guide.id]);
  const { data } = await anna.client.rpc('social_notification_inbox');
  expect(data).toContainEqual(
    expect.objectContaining({ body: 'Поездка отменена', guide_target_id: id }),
  );
});
