/*
 * Calls the database functions for garages, rider search, complaints and suspensions through rider
 * clients, and looks into private tables where the clients can't. The tests share one backend and
 * two riders, and they build on each other: the complaint test makes Maria a moderator, which the
 * later suspension test needs, and leaves Oleg suspended. Most calls return their error in the
 * answer instead of throwing, so refusals are read from the error field.
 */
import { createUser } from '@/backend/auth/users';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария', { city: 'Выборг' });
  oleg = await backend.createRider('Олёг');
});
afterAll(() => backend.close());

/**
 * Each motorcycle asks to be the main one unless told otherwise, so saving two of them tests that
 * the first gives up its place.
 */
const motorcycle = (changes: object = {}) => ({
  brand: 'KTM',
  model: '300 EXC',
  engine_kind: 'combustion',
  engine_cc: 293,
  is_primary: true,
  photo_url: null,
  ...changes,
});

/**
 * The caller chooses the id, which lets a test send the same motorcycle twice or try one that
 * belongs to another rider.
 */
const save = (rider: TestRider, id: string, input: object) =>
  rider.client.rpc('rider_save_motorcycle', {
    p_id: id,
    p_expected_owner: rider.id,
    p_input: input,
  });

test('a repeated save adds no second motorcycle, and only one is the main one', async () => {
  const [first, second] = [randomUuid(), randomUuid()];
  await save(maria, first, motorcycle());
  await save(maria, first, motorcycle({ model: '350 EXC-F' }));
  await save(
    maria,
    second,
    motorcycle({ brand: 'Sur-Ron', engine_kind: 'electric', engine_cc: null }),
  );
  // In ascending order false comes before true, so the motorcycle that lost its place is first.
  const garage = await maria.client
    .from('motorcycles')
    .select('id, is_primary')
    .order('is_primary');
  expect(garage.data).toEqual([
    { id: first, is_primary: false },
    { id: second, is_primary: true },
  ]);
  // An id owned by someone else gets the same answer as an unknown one, which doesn't reveal that
  // the motorcycle exists.
  expect((await save(oleg, first, motorcycle())).error?.message).toBe('motorcycle_not_found');
  expect((await save(maria, randomUuid(), motorcycle({ model: 'мудак' }))).error?.message).toBe(
    'public_text_rejected',
  );
});

test('riders find each other by name, place and way of riding', async () => {
  await oleg.client.from('social_preferences').insert({
    profile_id: oleg.id,
    profile_region: 'Ленинградская область',
    experience: 'advanced',
    disciplines: ['mx'],
  });
  // An empty string switches a filter off. The changes are spread last, so they can replace the
  // offset as well as the filters.
  const search = async (changes: object) => {
    const none = { p_search: '', p_region: '', p_discipline: '', p_experience: '' };
    const { data } = await maria.client.rpc('rider_directory_v2', {
      ...none,
      p_offset: 0,
      p_limit: 30,
      ...changes,
    });
    return (data as { name: string }[]).map(({ name }) => name);
  };
  // Case makes no difference, and е finds ё. Maria searches and isn't in her own results, even
  // with no filter set.
  for (const found of [{}, { p_search: 'олег' }, { p_region: 'ЛЕНИН' }, { p_discipline: 'mx' }]) {
    expect(await search(found)).toEqual(['Олёг']);
  }
  // A percent sign is matched as plain text, not as a wildcard. A region has to match from its
  // beginning, so a piece from its middle finds nothing. Offset 1 skips the single match.
  for (const missed of [
    { p_search: '%' },
    { p_region: 'градская' },
    { p_discipline: 'enduro' },
    { p_offset: 1 },
  ]) {
    expect(await search(missed)).toEqual([]);
  }
});

test('a complaint keeps what was said, and only moderators decide on it', async () => {
  await oleg.client.from('profiles').update({ bio: 'Продаю всё' }).eq('id', oleg.id);
  const report = () =>
    maria.client.rpc('chat_report', {
      p_target_type: 'profile',
      p_target_id: oleg.id,
      p_reason: 'spam',
    });
  const { data: reference } = await report();
  // Nothing about the profile has changed between the two complaints, so the second one gets the
  // reference of the first.
  expect((await report()).data).toBe(reference);
  await oleg.client.from('profiles').update({ bio: 'Ничего' }).eq('id', oleg.id);
  expect((await report()).error).toBeNull();

  const queue = () => maria.client.rpc('chat_moderation_queue');
  expect((await queue()).error?.message).toBe('forbidden');
  // There is no call for this here, so the row is written directly. Maria stays a moderator for
  // the tests below.
  await backend.db.query(
    'insert into private.community_members (profile_id, is_moderator) values ($1, true)',
    [maria.id],
  );
  // The first snapshot still has the old bio although the profile has been changed since. The new
  // bio made the third complaint an entry of its own.
  expect((await queue()).data).toMatchObject([
    { id: reference, snapshot: expect.stringContaining('Продаю всё'), evidence_missing: false },
    { snapshot: expect.stringContaining('Ничего') },
  ]);
  const decide = (action: string) =>
    maria.client.rpc('chat_moderate', { p_report_id: reference, p_action: action, p_note: 'Спам' });
  expect((await decide('suspend_user')).error).toBeNull();
  // The first decision closed the complaint, so a second one can't replace it.
  expect((await decide('dismiss')).error?.message).toBe('report_not_open');
  expect((await oleg.client.rpc('chat_get_state')).data).toMatchObject({ suspended: true });
});

test('whoever complains again in other words is read again, and once', async () => {
  const report = async (p_details: string | null) => {
    const complaint = { p_target_type: 'profile', p_target_id: oleg.id, p_reason: 'harassment' };
    return (await maria.client.rpc('chat_report', { ...complaint, p_details })).data as string;
  };
  // The second text is contained in the first, so a comparison by substring would wrongly merge
  // the two.
  const told = ['Пишет гадости', 'гад', 'Знает, где я живу'];
  const references: string[] = [];
  for (const details of told) references.push(await report(details));
  for (const [index, details] of told.entries()) {
    // A trailing space doesn't make the words new.
    expect(await report(`${details} `)).toBe(references[index]);
  }
  // A complaint without details says nothing new, so it joins one that is already there.
  for (const nothing of ['', ' ', null]) expect(references).toContain(await report(nothing));
  const { rows } = await backend.db.query(
    `select id::text, details from private.reports where reason = 'harassment' order by id`,
  );
  // Nine complaints leave three rows, with the details as first told. The suspension test below
  // adds more rows with this reason, so this one has to run before it.
  expect(rows).toEqual(told.map((details, index) => ({ id: references[index], details })));
});

test('who deletes the account after a complaint is still suspended for it', async () => {
  const signUp = async (phone: string) =>
    (await createUser(backend.db, { phone, phone_confirm: true })).id;
  const isSuspended = async (id: string) => {
    const { rows } = await backend.db.query<{ suspended: boolean }>(
      `select (private.community_state($1) -> 'suspended')::boolean as suspended`,
      [id],
    );
    return rows[0]!.suspended;
  };
  const leave = (id: string) => backend.db.query('delete from auth.users where id = $1', [id]);
  // The account can return before the decision or after it. In the first case the suspension has
  // to reach an account that already exists, in the second one that is yet to be created.
  for (const [phone, comesBackFirst] of [
    ['+79052220001', true],
    ['+79052220002', false],
  ] as const) {
    const offender = await signUp(phone);
    const { data: report } = await maria.client.rpc('chat_report', {
      p_target_type: 'profile',
      p_target_id: offender,
      p_reason: 'harassment',
    });
    await leave(offender);
    let again = comesBackFirst ? await signUp(phone) : null;
    const decision = { p_report_id: report, p_action: 'suspend_user', p_note: '' };
    expect((await maria.client.rpc('chat_moderate', decision)).error).toBeNull();
    // Signs up here only if the rider didn't come back before the decision.
    again ??= await signUp(phone);
    expect(await isSuspended(again)).toBe(true);
    // With another number now, which leaves this one to a further account.
    await backend.db.query('update auth.users set phone = $2 where id = $1', [
      again,
      phone.replace('+7905', '7906'),
    ]);
    // The suspended account has moved to another number, yet the old number still passes the
    // suspension on to whoever signs up with it next.
    expect(await isSuspended(await signUp(phone))).toBe(true);
  }
});

test.each([
  ['goes back to it', true],
  ['goes back to it', false],
  ['begins anew with it', true],
  ['begins anew with it', false],
])('a rider who left a number %s, forgiven meanwhile: %s', async (way, isForgiven) => {
  const [first, second, third] = ['+79052220003', '+79052220004', '+79052220005'] as const;
  const run = (text: string, ...values: string[]) => backend.db.query(text, values);
  const signUp = async () =>
    (await createUser(backend.db, { phone: first, phone_confirm: true })).id;
  // Reads the rider when called, so after a new sign-up it works on the new account.
  const take = (phone: string) =>
    run('update auth.users set phone = $2 where id = $1', rider, phone);
  const leave = () => run('delete from auth.users where id = $1', rider);

  let rider = await signUp();
  // The runs reuse the same numbers, and a new account may already have inherited a row from an
  // earlier run. Hence the conflict clauses here and for the block.
  await run(
    `insert into private.community_members (profile_id, suspended_at) values ($1, now())
       on conflict (profile_id) do update set suspended_at = now()`,
    rider,
  );
  await run(
    'insert into public.rider_blocks values ($1, $2) on conflict do nothing',
    maria.id,
    rider,
  );
  // Two moves put the first number two steps back, so remembering just the previous number
  // wouldn't be enough.
  await take(second);
  await take(third);
  if (isForgiven) {
    await run(
      'update private.community_members set suspended_at = null where profile_id = $1',
      rider,
    );
    await run('delete from public.rider_blocks where blocked_id = $1', rider);
  }
  if (way === 'goes back to it') {
    await take(first);
  } else {
    await leave();
    // The new account has another id, so a suspension or block found on it must have come by way
    // of the number.
    rider = await signUp();
  }
  const { rows } = await run(
    `select private.community_state($1) -> 'suspended' as suspended, private.is_blocked($1, $2) as blocked`,
    rider,
    maria.id,
  );
  expect(rows).toEqual([{ suspended: !isForgiven, blocked: !isForgiven }]);
  // Frees the numbers for the next run.
  await leave();
});
