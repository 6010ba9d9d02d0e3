/*
 * Signs riders in to a test backend and sends it requests through their own clients, to check what
 * it refuses, with which message, and what it still allows. One backend and the riders maria and
 * oleg are made once and shared, so rows, chats and limits used up in one test are still there in
 * the next, unless a test clears them. The helpers that return an error message give undefined
 * when the request went through. Where a state has to be there beforehand, such as a suspension,
 * the tests write it straight into the database through backend.db.
 */
import { createUser } from '@/backend/auth/users';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария');
  oleg = await backend.createRider('Олег');
});
afterAll(() => backend.close());

/**
 * Gives only the error message. An update that matches no row is no error either, so undefined
 * alone does not prove that the row was changed.
 */
const changeProfile = async (changes: object) =>
  (await maria.client.from('profiles').update(changes).eq('id', maria.id)).error?.message;

/**
 * Returns the whole answer, because one test reads its data and another its error.
 */
const directory = (rider: TestRider) =>
  rider.client.rpc('rider_directory_v2', {
    p_search: '',
    p_region: '',
    p_discipline: '',
    p_experience: '',
    p_offset: 0,
    p_limit: 30,
  });

test('a long text costs nobody time', async () => {
  // cpuUsage counts microseconds of processor time of this process, not time on the clock, so a
  // test run that waits for its turn does not fail. Work of the database is counted as far as it
  // runs in this process.
  const before = process.cpuUsage();
  // Four characters 50,000 times make 200,000, which the check constraint refuses. With 500
  // repeats it is 2,000 characters, and those must still fit.
  expect(await changeProfile({ bio: 'а б '.repeat(50_000) })).toContain('profiles_texts_check');
  expect(await changeProfile({ bio: 'а б '.repeat(500) })).toBeUndefined();
  // Calls the function directly with 18,000 characters without a single space, a length of
  // unbroken text that the bio test above does not cover.
  const { rows } = await backend.db.query(
    `select private.is_public_text(repeat('xyz', 6000)) as "isPublic"`,
  );
  expect(rows).toEqual([{ isPublic: true }]);
  const { user, system } = process.cpuUsage(before);
  // Microseconds divided by 1000 are milliseconds, so the three steps together may take 3 seconds.
  expect((user + system) / 1000).toBeLessThan(3000);
});

test('a request of 4 MB costs nobody time, whatever it asks for', async () => {
  // Each repeat has 3 characters but 5 bytes in UTF-8, so the text has 2.1 million characters and
  // 3.5 MB.
  const long = 'яр '.repeat(700_000);
  // Gives the searches 50 rows to compare the long text with. In an empty table, work that is
  // repeated for each row would not show in the time.
  await backend.db.query(
    `insert into public.social_events (id, author_id, kind, audience, title, region, city, meeting_area,
       starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain)
     select gen_random_uuid(), $1, 'ride', 'invite', 'Пески', 'Карелия', 'Сортавала', 'Карьер',
       now() + interval '1 day', 60, 'Europe/Moscow', 'mx', '{beginner}', 'Любой', 'Песок'
     from generate_series(1, 50)`,
    [oleg.id],
  );
  // The same for clubs: the directory requests below need rows to go through.
  await backend.db.exec(
    `insert into private.clubs (id, name, city, discipline, admission)
     select gen_random_uuid(), 'Пески', 'Клин', 'mx', 'request' from generate_series(1, 50)`,
  );
  const club = { p_query: '', p_mine: false, p_discipline: '', p_offset: 0 };
  // Most requests carry the long text in one argument. The event carries 90,000 ids instead, which
  // at 39 bytes each with quotes and comma also make about 3.5 MB.
  const requests: [string, object][] = [
    ['messenger_inbox', { p_query: long }],
    ['messenger_location_search', { p_query: long }],
    ['club_directory', { ...club, p_city: long }],
    ['club_directory_v2', { ...club, p_place: { city: long, region: 'Карелия' } }],
    ['club_snapshot', { p_id: long }],
    [
      'social_save_event_v2',
      {
        p_id: randomUuid(),
        p_input: { audience: 'everyone', invitees: Array(90_000).fill(oleg.id) },
        p_expected_revision: null,
      },
    ],
    [
      'chat_report',
      { p_target_type: 'profile', p_target_id: long, p_reason: 'spam', p_details: '' },
    ],
  ];
  for (const [name, args] of requests) {
    const before = process.cpuUsage();
    // The answer is ignored on purpose: a refusal and an empty result are equally good here, only
    // the time counts.
    await oleg.client.rpc(name, args);
    const { user, system } = process.cpuUsage(before);
    // The name stands on both sides so that a failure tells which request took a second or longer.
    expect([name, (user + system) / 1000 < 1000]).toEqual([name, true]);
  }
  // The backend is shared, so the 100 rows must not reach the tests that follow.
  await backend.db.exec(`delete from private.clubs; delete from public.social_events`);
});

test('one rider can not fill the list that others read', async () => {
  const long = 'я'.repeat(101);
  // The changes come last and override the valid values, so each call differs from an accepted row
  // in just one field.
  const preferences = async (changes: object) =>
    (
      await maria.client
        .from('social_preferences')
        .upsert({ profile_id: maria.id, profile_region: 'Карелия', ...changes })
    ).error?.message;
  // Shows that the base row is accepted. Without this, the refusals below could come from
  // something other than the changed field.
  expect(await preferences({})).toBeUndefined();
  // Covers single texts of 101 characters, a discipline that is repeated, a long text inside a
  // list, and a list of 101 short entries.
  for (const changes of [
    { profile_region: long },
    { city: long },
    { region: long },
    { disciplines: ['mx', 'mx', 'mx'] },
    { ride_regions: [long] },
    { race_regions: Array(101).fill('я') },
  ]) {
    expect(await preferences(changes)).toContain('violates check constraint');
  }
  expect(await changeProfile({ interests: [long] })).toContain('violates check constraint');

  // Builds the rows for one insert. As it is a single statement, a refusal leaves none of its rows
  // behind.
  const garage = (count: number) =>
    Array.from({ length: count }, () => ({ profile_id: maria.id, brand: 'KTM', model: '300' }));
  expect((await maria.client.from('motorcycles').insert(garage(5))).error).toBeNull();
  // Five are there already, so 96 more would make 101.
  expect((await maria.client.from('motorcycles').insert(garage(96))).error?.message).toBe(
    'limit_exceeded',
  );
  // The list that others read carries 3 of the 5 motorcycles, while the rider's own page below
  // shows all 5. So a full garage does not make the list longer for everyone.
  expect((await directory(oleg)).data).toMatchObject([{ motorcycles: { length: 3 } }]);
  const page = await oleg.client.rpc('rider_profile_v2', { p_id: maria.id });
  expect(page.data.motorcycles).toHaveLength(5);
});

test('a name has letters that others see', async () => {
  // The first name has only a zero-width space and a Hangul filler, both drawn as nothing. The
  // last one has visible letters, but a zero-width space hidden between them is enough for a
  // refusal.
  for (const name of ['\u200B\u3164', ' \n ', 'Рай\u200Bдер']) {
    expect(await changeProfile({ name })).toBe('rider_name_required');
  }
  // A line break is not refused but turned into a space, so the name stays on one line.
  await changeProfile({ name: 'Мария\nПетрова' });
  // single() fails unless exactly one row comes back, so this also shows that Maria reads no other
  // profile from this table.
  const { data } = await maria.client.from('profiles').select('name').single();
  expect(data).toEqual({ name: 'Мария Петрова' });
  // U+2800 is the Braille pattern without dots: not a space by its code, but blank to the eye.
  const bike = { profile_id: maria.id, brand: '\u2800', model: '300' };
  expect((await maria.client.from('motorcycles').insert(bike)).error?.message).toContain(
    'motorcycles_names_check',
  );
});

test('pictures come from the rider’s own folder, so that no foreign server learns who looks', async () => {
  const local = `${backend.url}/storage/v1/object/public/rider-photos/${maria.id}/a.jpg`;
  expect(await changeProfile({ avatar_url: local })).toBeUndefined();
  // replace changes only the first match, so the path stays right and only the host becomes
  // another one.
  expect(await changeProfile({ avatar_url: local.replace('//', '//spy.') })).toBe(
    'foreign_picture',
  );
  const origin = 'https://velq.example';
  // From here on a second origin counts as the app's own, next to the address of the backend.
  await backend.db.query('insert into private.picture_origins values ($1)', [origin]);
  const folder = `${origin}/storage/v1/object/public/rider-photos`;
  const own = `${folder}/${maria.id}/a.jpg`;
  // Each address is nearly right: a wrong host with the right path, the right address hidden in a
  // query, the right host with Oleg's folder, and Maria's folder left again by '..'. A check that
  // only searches for the expected text somewhere in the address would let some of them through.
  for (const foreign of [
    'http://spy.example/who.gif',
    `http://spy.example/storage/v1/object/public/rider-photos/${maria.id}/a.jpg`,
    `http://spy.example/?${own}`,
    `${folder}/${oleg.id}/a.jpg`,
    `${folder}/${maria.id}/../../../../../../out?to=spy`,
  ]) {
    expect([foreign, await changeProfile({ avatar_url: foreign })]).toEqual([
      foreign,
      'foreign_picture',
    ]);
  }
  // The accepted address comes after the refusals and proves that the new origin works, so they
  // were not refused for its sake.
  expect(await changeProfile({ avatar_url: own })).toBeUndefined();

  // The motorcycle gets a picture from an unlisted origin by a direct insert, as a row that was
  // there before.
  const [id, old] = [randomUuid(), 'https://earlier.example/moto.jpg'];
  await backend.db.query(
    `insert into public.motorcycles (id, profile_id, brand, model, photo_url) values ($1, $2, 'KTM', '300', $3)`,
    [id, oleg.id, old],
  );
  const save = async (photo: string) =>
    (
      await oleg.client.rpc('rider_save_motorcycle', {
        p_id: id,
        p_expected_owner: oleg.id,
        p_input: { brand: 'KTM', model: '350', photo_url: photo },
      })
    ).error?.message;
  // The model changes from 300 to 350 while the picture stays the same. An owner must be able to
  // edit such a row without giving up the old picture.
  expect(await save(old)).toBeUndefined();
  // One changed character group makes it a new address, and the rule for new pictures applies.
  expect(await save(`${old}?1`)).toBe('foreign_picture');
});

test('the token of a deleted account opens nothing', async () => {
  const ira = await backend.createRider('Ира');
  // The client keeps its session after this, so the requests below still carry the token of the
  // account.
  await ira.client.rpc('chat_request_account_deletion');
  expect((await directory(ira)).error?.message).toBe('unauthorized');
  const photo = await ira.client.storage
    .from('rider-photos')
    .upload(`${ira.id}/late.jpg`, new Uint8Array([0xff, 0xd8]), { contentType: 'image/jpeg' });
  expect(photo.error).not.toBeNull();
  // This one call still answers, so that the app can tell the rider that the deletion is under
  // way.
  expect((await ira.client.rpc('chat_get_state')).data).toMatchObject({
    account_deletion_pending: true,
  });
});

test('nobody keeps a rider from signing in by starting checks for the rider’s number', async () => {
  const numbers = ['1', '2', '3', '4', '5'];
  // The time is passed to the function as an argument, so the test moves the clock by hand instead
  // of waiting.
  let time = Date.parse('2026-05-02T07:00:00Z');
  // A check lasts 300 seconds. The five call numbers are shared by the senders who start checks
  // for the same phone.
  const start = async (sender: string, phone = '+79161112233') => {
    const { rows } = await backend.db.query<{ answer: object }>(
      `select public.phone_check_start($1, 'x', $2, null, $3, $4, $5, $6) as answer`,
      [randomUuid(), phone, sender, numbers, new Date(time), new Date(time + 300_000)],
    );
    return rows[0]!.answer;
  };
  expect(await start('stranger')).toEqual({ call_number: '1' });
  expect(await start('stranger')).toEqual({ call_number: '2' });
  // Both checks of the stranger have run for 60 of 300 seconds, so 240 remain until one ends. The
  // third start is refused for this sender alone; the rider next to him still gets a number.
  time += 60_000;
  const wait = { error: 'ATTEMPT_IN_PROGRESS', retry_after: 240 };
  expect(await start('stranger')).toEqual(wait);
  expect(await start('rider')).toEqual({ call_number: '3' });
  // Begun anew: the first number stays with the first check.
  expect(await start('rider')).toEqual({ call_number: '4' });
  expect(await start('other')).toEqual({ call_number: '5' });
  // None is left. Each one waits until no late call can come to it.
  expect(await start('other')).toEqual({ error: 'RATE_LIMITED', retry_after: 540 });
  // Now 600 seconds have passed since the start, and number 1 can be given again.
  time += 540_000;
  expect(await start('stranger')).toEqual({ call_number: '1' });
});

/**
 * Makes Maria and Oleg friends in two steps, one from each side. The answers are not checked, so a
 * test may call this again when they are friends already.
 */
const befriend = async () => {
  for (const [rider, peer, action] of [
    [maria, oleg, 'request'],
    [oleg, maria, 'accept'],
  ] as const) {
    await connect(rider, peer, action);
  }
};

/**
 * Defined after befriend, which is fine because befriend runs only inside tests, when the whole
 * module is loaded.
 */
const connect = async (rider: TestRider, peer: TestRider, action: string) =>
  (
    await rider.client.rpc('rider_connection', {
      p_peer: peer.id,
      p_action: action,
      p_expected_owner: rider.id,
    })
  ).error?.message;

/** Answers why an outing can't be published, or nothing. */
const publishOuting = async (rider: TestRider, changes: object, id = randomUuid()) =>
  (
    await rider.client.rpc('social_save_event_v2', {
      p_id: id,
      p_expected_revision: null,
      p_input: {
        kind: 'ride',
        audience: 'everyone',
        title: 'К озеру',
        region: 'Карелия',
        city: 'Сортавала',
        meeting_area: 'Заправка',
        starts_at: new Date(Date.now() + 86_400_000),
        duration_minutes: 120,
        discipline: 'enduro',
        experiences: ['beginner'],
        pace: 'Спокойный',
        terrain: 'Лес',
        ...changes,
      },
    })
  ).error?.message;

test('no event has a time or a zone that phones can not read', async () => {
  const save = (changes: object) => publishOuting(maria, changes);
  // The names include hyphens, a sign with a digit and a zone without a slash, so a check by a
  // simple pattern for Area/City would refuse too much.
  for (const timezone of ['Europe/Kaliningrad', 'America/Port-au-Prince', 'Etc/GMT-3', 'UTC']) {
    expect([timezone, await save({ timezone })]).toEqual([timezone, undefined]);
  }
  // PostgreSQL itself takes such texts as zones: the first three in POSIX style, a made-up name
  // with an offset, the last as an abbreviation. They are not names from the time zone database,
  // so the table has to refuse them.
  for (const timezone of ['Moscow3', 'Europe/Moscow3', '<x>5', 'MSK']) {
    expect([timezone, await save({ timezone })]).toEqual([
      timezone,
      expect.stringContaining('social_events_timezone_check'),
    ]);
  }
  // Both are valid timestamps for PostgreSQL, but outside the ISO form with a four-digit year that
  // other parsers expect.
  for (const starts_at of ['infinity', '20000-01-01T00:00:00Z']) {
    expect(await save({ starts_at })).toContain('social_events_end_check');
  }
});

test('no ride begins at a time that phones can not read', async () => {
  const ride = { id: randomUuid(), profile_id: maria.id, type: 'enduro', status: 'completed' };
  // The start is the only unusual value; '-infinity' is a timestamp that PostgreSQL would
  // otherwise store.
  const { error } = await maria.client
    .from('sessions')
    .insert({ ...ride, started_at: '-infinity', sync_state: 'upload_pending' });
  expect(error?.message).toContain('sessions_times_check');
});

test('an author who deletes each event again does not ring at all doors without end', async () => {
  const author = await backend.createRider('Степан');
  // Region and discipline match the defaults of publishOuting, so each new outing concerns Oleg.
  await oleg.client
    .from('social_preferences')
    .upsert({ profile_id: oleg.id, region: 'Карелия', disciplines: ['enduro'] });
  let rings = 0;
  let refusal: string | undefined;
  // Each round publishes, counts what reached Oleg, then cancels and deletes. The refusal is
  // overwritten each time, so at the end it holds the answer to round 51.
  for (let count = 1; count <= 51; count += 1) {
    const id = randomUuid();
    refusal = await publishOuting(author, {}, id);
    // Selects no columns, as only the number of rows matters. It must run before the event is
    // deleted below.
    const { rows } = await backend.db.query(
      `select from public.social_notifications where recipient_id = $1 and target ->> 'event_id' = $2`,
      [oleg.id, id],
    );
    rings += rows.length;
    // A new event has revision 1 and cancelling makes it 2, which the deletion then expects.
    await author.client.rpc('social_cancel_event', { p_event_id: id, p_expected_revision: 1 });
    await author.client.rpc('social_delete_cancelled_event', {
      p_event_id: id,
      p_expected_revision: 2,
      p_expected_owner: author.id,
    });
  }
  // Of the outings only 5 notified Oleg, and the 51st was refused, although each earlier one had
  // been deleted. So deleting gives back neither allowance.
  expect([rings, refusal]).toEqual([5, 'event_limit']);
});

test('a place has texts and numbers where other phones expect them', async () => {
  await befriend();
  const { data: terms } = await maria.client.rpc('chat_get_state');
  // The version is read from the backend, so this test goes on working when the terms change.
  await maria.client.rpc('chat_accept_terms', { p_version: terms.terms_version });
  const first = { p_peer: oleg.id, p_id: randomUuid(), p_body: 'Где ты?' };
  const chat = await maria.client.rpc('dm_send', { ...first, p_expected_owner: maria.id });
  // Latitude and accuracy are sent as text and the label as an object, which are the wrong types
  // for a reader that trusts the payload.
  const sent = await maria.client.rpc('messenger_send', {
    p_kind: 'direct',
    p_id: chat.data.conversation_id,
    p_message_id: randomUuid(),
    p_expected_owner: maria.id,
    p_payload: {
      v: 2,
      kind: 'location',
      text: '',
      location: { latitude: '61.7', longitude: 30.69, label: { a: 1 }, accuracyM: '5' },
    },
  });
  // The stored message has numbers where numbers belong, and the label has become the JSON text of
  // the object.
  expect(sent.data.payload.location).toEqual({
    latitude: 61.7,
    longitude: 30.69,
    label: '{"a": 1}',
    accuracyM: 5,
  });

  const location = { latitude: 61.7, longitude: 30.69, city: 'Сортавала', region: 'Карелия' };
  // Creates a club with a valid place, apart from the given changes. Fresh ids in each call keep
  // one attempt from being taken for a repeat of another.
  const found = async (changes: object) =>
    (
      await maria.client.rpc('club_save_v2', {
        p_command: randomUuid(),
        p_id: randomUuid(),
        p_action: 'create',
        p_expected_owner: maria.id,
        p_input: {
          name: 'Ладога',
          city: 'Сортавала',
          discipline: 'enduro',
          admission: 'request',
          location: { ...location, ...changes },
        },
      })
    ).error?.message;
  expect(await found({ country: null })).toBeUndefined();
  // A list in place of a text, and below a latitude that is no number, get the named refusal and
  // not a raw conversion error from the database.
  expect(await found({ region: ['a'.repeat(200)] })).toBe('invalid_location');
  expect(await found({ latitude: 'a' })).toBe('invalid_location');
});

test('whoever is blocked does not learn where the rider will be', async () => {
  await backend.db.query(
    `insert into private.calendar_races (id, title, start_date, is_cancelled)
     values ('ladoga', 'Ладога', current_date + 7, false)`,
  );
  const race = { p_kind: 'race', p_id: 'ladoga' };
  // Oleg's own client says that he goes, so the row is his and Maria only reads it.
  await oleg.client.rpc('calendar_set_going', { ...race, p_going: true });
  const members = async () =>
    (await maria.client.rpc('calendar_members', { ...race, p_offset: 0 })).data;
  expect(await members()).toMatchObject([{ profile_id: oleg.id }]);
  await connect(oleg, maria, 'block');
  // Oleg did the blocking, and Maria gets an empty list rather than an error.
  expect(await members()).toEqual([]);
  // Later tests let Maria write to Oleg again, so the block must not stay.
  await connect(oleg, maria, 'unblock');
});

test('nobody keeps the files of a deleted account', async () => {
  const ira = await backend.createRider('Ира');
  await befriend();
  const chat = await maria.client.rpc('dm_send', {
    p_peer: oleg.id,
    p_id: randomUuid(),
    p_body: 'Смотри',
    p_expected_owner: maria.id,
  });
  // The attachment id is chosen by the caller and also names a folder, as the query on
  // abandoned_folders below shows. That is why the test tries the id of another account here.
  const register = async (id: string) =>
    (
      await maria.client.rpc('messenger_media_register', {
        p_kind: 'direct',
        p_id: chat.data.conversation_id,
        p_attachment_id: id,
        p_media_kind: 'image',
        p_mime: 'image/jpeg',
        p_bytes: 10,
        p_expected_owner: maria.id,
      })
    ).error?.message;
  await ira.client.rpc('chat_request_account_deletion');
  // After the request for deletion, Ira's folder is listed as abandoned. If Maria could register
  // an attachment under that id, she could claim the folder and its files would stay.
  expect(await register(ira.id)).toBe('invalid_media');

  const own = randomUuid();
  expect(await register(own)).toBeUndefined();
  const cancel = { p_attachment_id: own, p_expected_owner: maria.id, p_cancel: true };
  // Cancelling and then registering the same id again is allowed for an id of one's own.
  await maria.client.rpc('messenger_media_finalize', cancel);
  expect(await register(own)).toBeUndefined();
  const { rows } = await backend.db.query(
    'select distinct folder from private.abandoned_folders where folder in ($1, $2)',
    [own, ira.id],
  );
  // Only Ira's folder is still listed. The one registered anew is in use and must not be cleared
  // away.
  expect(rows).toEqual([{ folder: ira.id }]);
});

/** Answers why a listing can't be published, or nothing. */
const publishListing = async (seller: TestRider, id = randomUuid()) =>
  (
    await seller.client.rpc('classifieds_publish', {
      p_expected_owner: seller.id,
      p_id: id,
      p_revision: null,
      p_data: {
        kind: 'goods',
        title: 'Шлем',
        description: '',
        category: 'Экипировка',
        city: 'Выборг',
        price: 5000,
        price_unit: '',
        photos: [`${seller.id}/${id}/${randomUuid()}.jpg`],
        details: {},
      },
    })
  ).error?.message;

test('one seller can not push all other listings out of sight', async () => {
  // Maria has no listing before this test, so 100 are accepted and the 101st is refused.
  for (let count = 1; count <= 100; count += 1) {
    expect(await publishListing(maria)).toBeUndefined();
  }
  expect(await publishListing(maria)).toBe('limit_exceeded');
});

test('a suspended rider writes to nobody, but can take back what is there', async () => {
  const rider = await backend.createRider('Борис');
  // The revision is null to start a search and 1 afterwards, the state that start leaves behind.
  const search = async (action: string, revision: number | null) =>
    (
      await rider.client.rpc('ride_search_mutate', {
        p_command: randomUuid(),
        p_action: action,
        p_input: { latitude: 60, longitude: 30, audience: 'everyone', comment: 'Кто со мной?' },
        p_revision: revision,
        p_expected_owner: rider.id,
      })
    ).error?.message;
  const listing = randomUuid();
  // Search, listing and outing are made before the suspension, so that there is something to take
  // back afterwards.
  expect([await search('start', null), await publishListing(rider, listing)]).toEqual([
    undefined,
    undefined,
  ]);
  const outing = randomUuid();
  expect(await publishOuting(rider, {}, outing)).toBeUndefined();
  await backend.db.query(
    'insert into private.community_members (profile_id, suspended_at) values ($1, now())',
    [rider.id],
  );
  expect([await search('edit', 1), await publishListing(rider)]).toEqual([
    'forbidden_while_suspended',
    'forbidden_while_suspended',
  ]);
  // What other actions take for taking back.
  const strayInput = { decision: 'decline', open: false };
  for (const action of [
    ...['profile_save_submit', 'profile_show', 'program_save', 'trip_save', 'apply'],
    ...['request_create', 'request_dates', 'offer_save', 'offer_accept'],
  ]) {
    // The input looks like a refusal or a closing, but the action decides: a suspended rider gets
    // no further by adding such fields.
    const command = {
      p_command: randomUuid(),
      p_action: action,
      p_id: rider.id,
      p_input: strayInput,
      p_expected_revision: null,
      p_expected_owner: rider.id,
    };
    const { error } = await rider.client.rpc('guide_command', command);
    expect([action, error?.message]).toEqual([action, 'forbidden_while_suspended']);
  }
  // Takes a PromiseLike because the client's query builders are not promises; they send the
  // request only when awaited.
  const refusal = async (request: PromiseLike<{ error: { message: string } | null }>) =>
    (await request).error?.message;
  const own = { p_expected_owner: rider.id };
  const offer = (p_status: string) =>
    refusal(rider.client.rpc('classifieds_set_status', { ...own, p_id: listing, p_status }));
  const appear = (p_audience: string) =>
    refusal(rider.client.rpc('geo_set_audience', { ...own, p_audience }));
  const write = (words: object) =>
    refusal(rider.client.from('profiles').update(words).eq('id', rider.id));
  const carry = (note: string) =>
    refusal(
      rider.client.rpc('social_set_transport', {
        p_event_id: outing,
        p_input: { mode: 'offer', bike_spaces: 1, passenger_spaces: 0, note },
      }),
    );
  // Pausing is allowed and must come first, since the next step tries to make the paused listing
  // active again.
  expect(await offer('paused')).toBeUndefined();
  // Kept as functions, so that each request is sent in its turn and not when the list is built.
  for (const reachesOthers of [
    () => offer('active'),
    () => appear('everyone'),
    () => write({ name: 'Борис, пишите мне' }),
    () => write({ bio: 'Пишите мне' }),
    () => write({ social_links: ['https://example.org/boris'] }),
    () => carry('Пишите мне'),
  ]) {
    // String() of a function gives its source text, so a failure shows which action it was.
    expect([String(reachesOthers), await reachesOthers()]).toEqual([
      String(reachesOthers),
      'forbidden_while_suspended',
    ]);
  }
  // The same functions as above, now with values that withdraw something or say nothing new, such
  // as the name the rider already has. The search still has revision 1, because the edit was
  // refused.
  for (const isFine of [
    () => offer('sold'),
    () => appear('friends'),
    () => write({ name: 'Борис', bio: '', is_visible: false }),
    () => carry(''),
    () => search('stop', 1),
  ]) {
    expect([String(isFine), await isFine()]).toEqual([String(isFine), undefined]);
  }
  // Without a name the app leads nowhere, also not to support or to an end of the account.
  await backend.db.query(`select private.remove_reported_content('profile', $1)`, [rider.id]);
  // After the removal the plain name is accepted, while one with a message added is still refused.
  expect(await write({ name: 'Борис' })).toBeUndefined();
  expect(await write({ name: 'Борис, пишите мне' })).toBe('forbidden_while_suspended');
});

test('a new account with the same phone writes to no more strangers', async () => {
  const phone = '+79051112255';
  // Creates an account with the phone, signs it in and accepts the terms. It is called twice with
  // the same phone, the second time after the first account has asked for its deletion.
  const signUp = async () => {
    const { id } = await createUser(backend.db, { phone, phone_confirm: true });
    const client = backend.createClient();
    await client.auth.setSession(await backend.signIn(id));
    await client.rpc('chat_accept_terms', { p_version: '2026-09-06' });
    return { id, client };
  };
  // Inserts 31 accounts directly, with phones from 79070000001 to 79070000031.
  const { rows: strangers } = await backend.db.query<{ id: string }>(
    `insert into auth.users (id, phone, phone_confirmed_at)
       select gen_random_uuid(), '7907' || lpad(n::text, 7, '0'), now() from generate_series(1, 31) n
       returning id`,
  );
  const write = async ({ id, client }: Awaited<ReturnType<typeof signUp>>, to: string) =>
    (
      await client.rpc('dm_send', {
        p_peer: to,
        p_id: randomUuid(),
        p_body: 'Куплю мотоцикл',
        p_expected_owner: id,
      })
    ).error?.message;
  const rider = await signUp();
  // Leaves out the first stranger, so 30 get a message and one remains who has never heard from
  // this phone.
  for (const stranger of strangers.slice(1))
    expect(await write(rider, stranger.id)).toBeUndefined();
  await rider.client.rpc('chat_request_account_deletion');
  // It is the first message of the new account, to someone nobody wrote to. The refusal can only
  // come from what the earlier account with this phone has sent.
  expect(await write(await signUp(), strangers[0]!.id)).toBe('rate_limit');
});

test('a new account with the same phone asks for no more numbers, and the demo account for none', async () => {
  const phone = '+79051112233';
  const signUp = async (number: string) => {
    const { id } = await createUser(backend.db, { phone: number, phone_confirm: true });
    const client = backend.createClient();
    await client.auth.setSession(await backend.signIn(id));
    return client;
  };
  // Sends 200 numbers, Maria's and 199 without an account. Returns the number of matches, or the
  // message if refused.
  const ask = async (client: TestRider['client'], from: number) => {
    const strangers = Array.from({ length: 199 }, (_, index) => `+7903${1_000_000 + from + index}`);
    const { data, error } = await client.rpc('match_rider_contacts_v2', {
      phone_numbers: [maria.phone, ...strangers],
    });
    return error?.message ?? (data as unknown[]).length;
  };
  const scanner = await signUp(phone);
  // 25 calls with 200 numbers make 5,000. The start moves by 200 each time, so the made-up numbers
  // never repeat, and each call finds just Maria.
  for (let from = 0; from < 4900; from += 200) expect(await ask(scanner, from)).toBe(1);
  await scanner.rpc('chat_request_account_deletion');
  expect(await ask(await signUp(phone), 5000)).toBe('contact_matching_rate_limited');

  const demo = '+79051112244';
  // The answer is not read. Afterwards the account with this number finds 0 matches, although
  // Maria's number is among those it asks for.
  await backend.db.query('select public.phone_is_demo($1)', [demo]);
  expect(await ask(await signUp(demo), 0)).toBe(0);
});
