/*
 * Puts 200 riders into 20 recording groups and lets all of them send presence and position at
 * once. Each phone is a function that signs its requests with its rider's token and adds the time
 * taken to one shared list. The same ride is measured twice, first at a steady pace and then
 * without pauses. The two runs follow one another, because they use the same list.
 */
import { setTimeout as sleep } from 'node:timers/promises';

import { startBackend, type Backend } from '@/backend/server';

import { report, rounded } from './report';

/* Companies that ride at the same time, through the local backend: every phone reports itself and its place. */

const COMPANIES = 20;
const SIZE = 10;
const RIDERS = COMPANIES * SIZE;
const EVERY_MS = 5000;
const ROUNDS = 6;

/**
 * Numbers start at 0 and the division drops the remainder, so riders 0 to 9 go to group 0 and
 * riders 190 to 199 to group 19.
 */
const SETUP = `
  insert into auth.users (id, phone, phone_confirmed_at)
    select gen_random_uuid(), '7901' || lpad(n::text, 7, '0'), now() from generate_series(1, ${RIDERS}) n;
  update public.profiles set name = 'Райдер', onboarding_completed = true;
  insert into private.recording_groups (id)
    select gen_random_uuid() from generate_series(1, ${COMPANIES});
  insert into private.recording_members (group_id, profile_id, sharing)
    select g.id, r.id, true
    from (select id, row_number() over () - 1 as number from private.recording_groups) g
    join (select id, row_number() over () - 1 as number from public.profiles) r
      on r.number / ${SIZE} = g.number;
  analyze;`;

type Call = (name: string, args: object) => Promise<void>;

async function openPhone(backend: Backend, riderId: string, times: number[]): Promise<Call> {
  const { access_token: token } = await backend.signIn(riderId);
  const headers = {
    apikey: backend.key,
    authorization: `Bearer ${token}`,
    'content-type': 'application/json',
  };
  // The owner is added to the arguments of every call, so callers pass only what differs.
  return async (name, args) => {
    const start = performance.now();
    const body = JSON.stringify({ ...args, p_expected_owner: riderId });
    const address = `http://127.0.0.1/rest/v1/rpc/${name}`;
    const answer = await backend.fetch(address, { method: 'POST', headers, body });
    const text = await answer.text();
    if (!answer.ok) throw new Error(`${name}: ${text}`);
    times.push(performance.now() - start);
  };
}

async function ride(call: Call, groupId: string, everyMs: number): Promise<void> {
  // Phones don't keep step.
  await sleep(Math.random() * everyMs);
  for (let round = 0; round < ROUNDS; round += 1) {
    // The pause starts before the calls, so a round lasts everyMs and not everyMs plus the
    // answers. If the answers take longer, the next round follows at once.
    const next = sleep(everyMs);
    await call('recording_group_presence', { p_group_id: groupId, p_activity: 'recording' });
    const measuredAt = new Date().toISOString();
    // A thousandth of a degree of latitude is about 111 metres, so the place changes every round.
    const place = { groupId, lat: 60 + round / 1000, lng: 30, accuracy: 5, measuredAt };
    await call('recording_group', { p_action: 'position', p_payload: place });
    await next;
  }
}

async function main(): Promise<void> {
  const backend = await startBackend({});
  try {
    await backend.db.exec(SETUP);
    const { rows: members } = await backend.db.query<{ rider: string; group: string }>(
      'select profile_id as rider, group_id as group from private.recording_members',
    );
    const times: number[] = [];
    const phones = await Promise.all(
      members.map(async ({ rider, group }) => ({
        group,
        call: await openPhone(backend, rider, times),
      })),
    );
    const measure = async (what: string, everyMs: number) => {
      // Emptied in place, since the phones hold on to this very array; a new one would stay empty.
      times.length = 0;
      const start = performance.now();
      // One run makes 200 × 6 × 2 = 2400 requests. Six rounds of 5 seconds last at least about 30,
      // so the paced run can't show much more than 80 a second.
      await Promise.all(phones.map(({ call, group }) => ride(call, group, everyMs)));
      const seconds = (performance.now() - start) / 1000;
      times.sort((one, other) => one - other);
      return {
        what,
        'requests a second': Math.round(times.length / seconds),
        'median ms': rounded(times[Math.floor(times.length / 2)]!),
        'longest ms': Math.round(times.at(-1)!),
      };
    };
    report(`${COMPANIES} companies of ${SIZE} riders`, [
      await measure('a report and a position every 5 s', EVERY_MS),
      await measure('as fast as they can', 0),
    ]);
  } finally {
    await backend.close();
  }
}

void main().catch((error: Error) => {
  console.error(error);
  process.exitCode = 1;
});
