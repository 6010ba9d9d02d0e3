/*
 * Runs the backend's own SQL in a test database to check what is driven by rows of registers:
 * upkeep steps, kinds that can be reported, profile fields, kinds of notifications and checks of
 * public texts. Set-up goes straight through backend.db, while what riders may see or do goes
 * through their own clients. The backend and both riders are shared, and nothing is undone between
 * tests, so a register row or column added by one test is still there for the later ones.
 */
import PUBLIC_TEXT_POLICY from '@/lib/publicText/policy.json';
import { randomUuid } from '@/lib/platform/crypto';
import { profileTextFields } from '@/lib/social/profileTexts';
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

test('upkeep for very many riders reaches each of them, some at a time', async () => {
  // Gives the list of steps as the database plans it at that moment, so calling it before and
  // after a change shows what the change adds.
  const steps = async () =>
    (await backend.db.query<{ step: string }>('select unnest(public.upkeep_steps()) as step')).rows;
  const few = (await steps()).length;
  // The planner's estimate of the table's size is set by hand, so the list can be tested for 60000
  // riders with some fifty present. An ANALYZE before the count would overwrite it. Each profile
  // gets a notification of 181 days, one day past the 180 asked for below.
  await backend.db.exec(`
    update pg_class set reltuples = 60000 where oid = 'public.profiles'::regclass;
    insert into auth.users (id) select gen_random_uuid() from generate_series(1, 50);
    insert into public.social_notifications (recipient_id, kind, title, body, target, created_at)
      select id, 'app_support', '', '', '{}', now() - interval '181 days' from public.profiles`);
  expect((await steps()).length).toBe(few + 2 * 15);
  await backend.runUpkeep();
  // The select names no columns: each old notification left would still come back as an empty row,
  // and so fail the comparison.
  const { rows } = await backend.db.query(
    `select from public.social_notifications where created_at < now() - interval '180 days'`,
  );
  expect(rows).toEqual([]);
});

test('an area adds what can be reported, a profile field and an upkeep step by rows alone', async () => {
  // A reader returns the author and the words of a thing by its id, a remover takes the thing
  // away, and the register names both. The profile field needs its trigger as well as its row,
  // since the row alone checks no words.
  await backend.db.exec(`
    create table private.notes (id text primary key, author uuid, text text);
    create function private.reported_note(p_id text, out author_id uuid, out content text)
      language sql as 'select author, text from private.notes where id = p_id';
    create function private.remove_note(p_id text) returns void
      language sql as 'delete from private.notes where id = p_id';
    insert into private.reportable_kinds values ('note', 'reported_note', 'remove_note');

    alter table public.profiles add column home_track text;
    insert into private.profile_fields values ('home_track', true, true);
    create trigger check_home_track after insert or update on public.profiles
      for each row execute function private.check_public_texts('home_track');

    create function private.empty_notes() returns void language sql as 'truncate private.notes';
    insert into private.upkeep_steps values ('empty_notes');
  `);
  // Note 8 is never reported. It must outlive the removal of note 7, and is then what the upkeep
  // step has to clear.
  await backend.db.query(`insert into private.notes values ('7', $1, 'Продаю'), ('8', $1, '')`, [
    oleg.id,
  ]);
  await backend.db.query(
    'insert into private.community_members (profile_id, is_moderator) values ($1, true)',
    [maria.id],
  );
  await backend.db.query(`update public.profiles set home_track = 'Каменка' where id = $1`, [
    oleg.id,
  ]);
  const homeTrack = async () =>
    (await maria.client.rpc('rider_profile_v2', { p_id: oleg.id })).data.home_track;
  expect(await homeTrack()).toBe('Каменка');

  for (const [kind, id] of [
    ['note', '7'],
    ['profile', oleg.id],
  ]) {
    const { data: report } = await maria.client.rpc('chat_report', {
      p_target_type: kind,
      p_target_id: id,
      p_reason: 'spam',
    });
    // The id that chat_report returned ties the removal to its report. The same two calls serve a
    // note and a profile, told apart by the kind alone.
    const removal = { p_report_id: report, p_action: 'remove_content', p_note: '' };
    expect((await maria.client.rpc('chat_moderate', removal)).error).toBeNull();
  }
  const { data: reports } = await maria.client.rpc('chat_moderation_queue', {
    p_status: 'resolved',
  });
  // The snapshots still hold the words after the removal. That of the profile joins its name and
  // the new field with a line break. Sorting keeps the order of the queue out of the comparison.
  expect(reports.map((report: { snapshot: string }) => report.snapshot).sort()).toEqual([
    'Олег\nКаменка',
    'Продаю',
  ]);
  expect(await homeTrack()).toBeNull();
  const notes = async () =>
    (await backend.db.query<{ id: string }>('select id from private.notes')).rows;
  expect(await notes()).toEqual([{ id: '8' }]);
  // Its name comes first: a step that fails keeps no other one from its work.
  await backend.db.exec(`
    create function private.a_step_that_fails() returns void language sql as 'select 1 / 0';
    insert into private.upkeep_steps values ('a_step_that_fails');`);
  // The failure is expected to be logged exactly once, so the spy both counts it and keeps it out
  // of the test's output.
  const complaints = jest.spyOn(console, 'error').mockImplementation(() => {});
  await backend.runUpkeep();
  expect(complaints).toHaveBeenCalledTimes(1);
  complaints.mockRestore();
  expect(await notes()).toEqual([]);

  // A kind whose function doesn't exist is refused when its row is inserted, not when the first
  // rider reports something.
  await expect(
    backend.db.exec(`insert into private.reportable_kinds values ('typo', 'no_such_function')`),
  ).rejects.toThrow('reportable_kinds_reader_check');
});

test('riders are told of what others do, once for each matter', async () => {
  await backend.db.exec(
    `insert into private.notification_kinds (kind, push_type, target_fields, unread_kept)
     values ('test_dm', 'direct_message', '{conversation_id}', 1)`,
  );
  const conversation = randomUuid();
  // Fields of target come last and so replace the usual conversation: another id makes another
  // matter, and null makes a target that is refused.
  const notify = (recipient: TestRider, text: string | null, target: object = {}) =>
    backend.db.query(`select private.notify($1, 'test_dm', $2, $3, 'Олег', $4)`, [
      recipient.id,
      oleg.id,
      { conversation_id: conversation, ...target },
      text,
    ]);
  await notify(maria, 'Привет');
  await notify(maria, 'Едем?');
  await notify(maria, null, { conversation_id: randomUuid() });
  await notify(oleg, 'Сам себе');
  await expect(notify(maria, 'Без беседы', { conversation_id: null })).rejects.toThrow(
    'invalid_notification_target',
  );

  const inbox = async (rider: TestRider) =>
    (await rider.client.rpc('social_notification_inbox')).data;
  expect(await inbox(oleg)).toEqual([]);
  const entries = await inbox(maria);
  // Three calls for Maria leave two entries, the latest first. The second text took the place of
  // the first, being of the same conversation, and the null text of the other conversation became
  // an empty body.
  expect(entries).toMatchObject([
    { body: '' },
    { body: 'Едем?', actor_id: oleg.id, conversation_id: conversation, event_id: null },
  ]);

  const unread = async () =>
    (
      await maria.client
        .from('social_notifications')
        .select('id', { count: 'exact', head: true })
        .is('read_at', null)
    ).count;
  // Oleg uses the id of Maria's entry, which changes nothing for her: the count stays at 2 until
  // she reads it herself.
  await oleg.client.rpc('social_read_notification', { p_id: entries[0].id });
  expect(await unread()).toBe(2);
  await maria.client.rpc('social_read_notification', { p_id: entries[0].id });
  expect(await unread()).toBe(1);
});

test('every text that others read is checked for obscene words, as the app does', async () => {
  const { rows } = await backend.db.query<{ name: string; fields: string }>(`
    select c.relname as name, string_agg(encode(t.tgargs, 'escape'), '') as fields
    from pg_class c left join pg_trigger t on t.tgrelid = c.oid
      and t.tgfoid = 'private.check_public_texts'::regproc
    where c.relnamespace in ('public'::regnamespace, 'private'::regnamespace) and c.relkind = 'r'
    group by c.relname`);
  // Postgres ends each argument of a trigger with a zero byte, which the escape format writes as
  // \000. So two arguments a and b arrive as a\000b\000 and split into a, b and an empty string. A
  // table without the trigger gets an empty list.
  const tables = new Map(rows.map(({ name, fields }) => [name, fields?.split('\\000') ?? []]));
  const unchecked = Object.entries(PUBLIC_TEXT_POLICY.fields).flatMap(([table, fields]) =>
    fields.filter((field) => !tables.get(table)?.includes(field)),
  );
  expect(unchecked).toEqual([]);

  const ownWords = await backend.db.query<{ field: string }>(`
    select field from private.profile_fields
    join pg_attribute on attrelid = 'public.profiles'::regclass and attname = field
    where reported and removable and atttypid = 'text'::regtype`);
  const fields = ownWords.rows.map(({ field }) => field);
  // A text of the form without its row here would be saved, and shown to nobody.
  const { profiles } = PUBLIC_TEXT_POLICY.fields;
  // Each step leads to the next: fields of the form are in the policy, those of the policy are
  // registered, and registered ones are named by a trigger. More registered fields than the policy
  // has are allowed, and home_track of the earlier test is one.
  expect(profiles).toEqual(expect.arrayContaining(profileTextFields()));
  expect(fields).toEqual(expect.arrayContaining(profiles));
  expect(fields.filter((field) => !tables.get('profiles')?.includes(field))).toEqual([]);
});
