import { startTestBackend, type TestBackend } from '@/test/backend';

import { CHAT_DEEDS, TRIP_CHAT_DEEDS } from './chatDeeds';
import { CLUB_DEEDS } from './clubDeeds';
import type { Deeds } from './deed';
import { GROUP_DEEDS } from './groupDeeds';
import { OUTING_DEEDS } from './outingDeeds';
import { REQUEST_DEEDS } from './requestDeeds';
import { RIDER_DEEDS } from './riderDeeds';
import { TRIP_DEEDS } from './tripDeeds';
import { RIDERS, World, type Rider } from './world';

const OUTINGS: Deeds = { ...OUTING_DEEDS, ...GROUP_DEEDS, ...CLUB_DEEDS, ...CHAT_DEEDS };
const TRIPS: Deeds = { ...TRIP_DEEDS, ...REQUEST_DEEDS, ...TRIP_CHAT_DEEDS };
const DEEDS: Deeds = { ...RIDER_DEEDS, ...OUTINGS, ...TRIPS };

let backend: TestBackend;
let world: World;
let histories = 0;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  histories += 1;
  world = new World(backend, histories);
  await world.begin();
});
// What is for everyone would go on into the next history.
afterEach(() => backend.db.exec('delete from auth.users'));

/** Whether the backend has refused; any other failure is one of the test. */
async function isRefused(deed: Promise<unknown>): Promise<boolean> {
  try {
    await deed;
    return false;
  } catch (error) {
    const { code } = error as { code?: string };
    if (code === 'P0001' || code === '42501') return true;
    throw error;
  }
}

/** Answers what came out otherwise than the relations say. */
async function act(name: string, a: Rider, b: Rider, step: number): Promise<string[]> {
  const deed = DEEDS[name]!;
  const may = deed.may(world, a, b);
  // How often riders may ask each other or ring on one day is not what this is about.
  await backend.db.exec('delete from private.askings; delete from private.rings');
  if ((await isRefused(deed.do(world, a, b, step))) === may) {
    return [may ? 'was refused' : 'was allowed'];
  }
  if (may) deed.then(world, a, b, step);
  return world.differences();
}

/** All five are friends at first. "not" before a deed: the backend refuses it. */
const ENDINGS: Readonly<Record<string, readonly string[]>> = {
  'an invitation that was taken back doesn’t outlive the friendship': [
    'A publishes for friends',
    'A invites B',
    'A takes the invitation back from B',
    'A is no longer a friend of B',
    'not B goes',
  ],
  'whoever was sent away needs a new invitation to the group, too': [
    'A publishes for all',
    'A rides',
    'A calls along B',
    'B comes along',
    'B goes',
    'A sends away B',
    'not B comes along',
    'A calls along B',
    'B comes along',
  ],
  'a call for help ends the stay of who was sent away': [
    'A publishes for all',
    'A rides',
    'B goes',
    'B rides',
    'B calls for help',
    'A sends away B',
    'not B calls along C',
    'B is safe',
    'not B comes along',
  ],
  'a closed outing is not for whom its author has blocked': [
    'A publishes and invites B',
    'A invites C',
    'C accepts',
    'A blocks B',
    'A edits',
  ],
  'a ride tells nothing of a closed outing that the rider never saw': [
    'A publishes and invites B',
    'B accepts',
    'B links a ride',
    'C links a ride',
    'A edits',
    'A sends away B',
    'A calls off',
    'A deletes the outing',
  ],
  'whoever was sent away from an open outing neither comes back nor brings others': [
    'A publishes for all',
    'A invites B',
    'B accepts',
    'A sends away B',
    'not B invites C',
    'not B goes',
    'not C invites B',
    'A invites B',
    'B goes',
  ],
  'a new account with the same phone is the same rider to others': [
    'A blocks B',
    'C is suspended',
    'B begins anew with the same phone',
    'C begins anew with the same phone',
    'not B writes to A',
    'B writes to D',
    'not C writes to D',
    'D publishes for all',
    'E goes',
    'D sends away E',
    'E begins anew with the same phone',
    'not E goes',
  ],
  'a closed outing is nothing for the next one with the phone of who was sent away': [
    'A publishes and invites B',
    'B accepts',
    'A sends away B',
    'A edits',
    'B begins anew with the same phone',
    'not B goes',
    'not A invites B',
  ],
  'a guest of an outing for friends brings nobody whom its author doesn’t know': [
    'A is no longer a friend of C',
    'A publishes for friends',
    'B goes',
    'not B invites C',
    'B invites D',
  ],
  'a suspended author can call off, but not change': [
    'A publishes for all',
    'B goes',
    'A is suspended',
    'not A edits',
    'not A befriends B',
    'A calls off',
    'not A takes up again',
  ],
  'words that are taken back or changed are so in every inbox': [
    'A publishes for all',
    'B goes',
    'A writes to the company',
    'A writes to the company',
    'A takes back the last words',
    'A corrects the last words',
    'A writes to B',
    'A corrects the last words',
    'A takes back the last words',
  ],
  'an inbox forgets what the rider can’t open any more': [
    'A publishes and invites B',
    'B accepts',
    'A writes to the company',
    'A edits',
    'A invites C',
    'A takes the invitation back from C',
    'B stays at home',
    'A invites to the club D',
    'D follows into the club',
    'A writes to the club',
    'A expels D',
  ],
  'an invitation to a club ends with the office of its sender': [
    'A invites to the club B',
    'B follows into the club',
    'A promotes B',
    'B invites to the club C',
    'A demotes B',
    'not C follows into the club',
  ],
  'friends write to each other whatever became of a request': [
    'A is no longer a friend of B',
    'A writes to B',
    'not A writes to B',
    'A befriends B',
    'A writes to B',
  ],
  'a guided trip from the first application to the end': [
    'A becomes a guide',
    'A publishes a trip',
    'B applies for a place',
    'A confirms the place of B',
    'B writes to the trip',
    'A edits the trip',
    'C becomes a guide',
    'A asks to lead C',
    'C agrees to lead',
    'A leads without C',
    'B asks for a trip A',
    'A makes an offer',
    'B gives the place back',
    'A calls the trip off',
  ],
  'whoever comes back during the own call for help calls others along again': [
    'A publishes for all',
    'A rides',
    'B goes',
    'B rides',
    'B calls for help',
    'B stays at home',
    'not B calls along C',
    'B goes',
    'B calls along C',
    'B is safe',
    'B quits',
    'C comes along',
  ],
  'a rider sent away by mistake is asked back, friend or not': [
    'A is no longer a friend of B',
    'A publishes for all',
    'B goes',
    'A sends away B',
    'not B goes',
    'not C invites B',
    'A invites B',
    'B declines',
    'not A invites B',
  ],
  'an agreed trip is nothing for who doesn’t lead it': [
    'A becomes a guide',
    'B becomes a guide',
    'C asks for a trip A',
    'A makes an offer',
    'C accepts the offer',
    'A asks to lead B',
    'B prefers not to lead',
    'A edits the trip',
  ],
  'an agreed trip is not for whom its guide has sent away': [
    'A becomes a guide',
    'B becomes a guide',
    'C asks for a trip A',
    'A makes an offer',
    'C accepts the offer',
    'A asks to lead B',
    'B agrees to lead',
    'B writes to the trip',
    'A edits the trip',
    'A leads without B',
    'A takes the place from C',
    'A blocks C',
    'A blocks B',
    'not C applies for a place',
  ],
  'nobody waits for an author whose account is gone': [
    'A publishes for all',
    'B goes',
    'B writes to the company',
    'A begins anew with the same phone',
    'not A goes',
    'B takes back the last words',
  ],
};

async function play(steps: readonly string[]): Promise<void> {
  for (const [index, step] of steps.entries()) {
    const [, not, a, name, b = a] = /^(not )?([A-E]) (.+?)(?: ([A-E]))?$/.exec(step)!;
    expect([step, DEEDS[name!]!.may(world, a as Rider, b as Rider)]).toEqual([step, !not]);
    expect([step, await act(name!, a as Rider, b as Rider, index + 1)]).toEqual([step, []]);
  }
}

test.each(Object.entries(ENDINGS))('%s', (_, steps) => play(steps));

/** Numbers that look like chance and come again. */
function chance(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const STEPS = 40;
const GUIDES = ['A becomes a guide', 'B becomes a guide'];
const AGREEMENT = ['C asks for a trip A', 'A makes an offer', 'C accepts the offer'];

// HISTORIES=10,11,12 plays others.
const HISTORIES = (process.env.HISTORIES ?? '1,2').split(',').map(Number);

test.each([
  ...HISTORIES.map((seed) => ['outings', seed, OUTINGS, []] as const),
  ...HISTORIES.map((seed) => ['trips', seed, TRIPS, GUIDES] as const),
  ...HISTORIES.map((seed) => ['agreed trips', seed, TRIPS, [...GUIDES, ...AGREEMENT]] as const),
])('whatever riders do, each reads what is theirs now: %s %i', async (_, seed, deeds, first) => {
  const names = Object.keys({ ...RIDER_DEEDS, ...deeds });
  const pick = chance(seed);
  const past: string[] = [...first];
  await play(first);
  while (past.length < STEPS) {
    const name = names[pick(names.length)]!;
    const a = RIDERS[pick(RIDERS.length)]!;
    const b = RIDERS[(RIDERS.indexOf(a) + 1 + pick(RIDERS.length - 1)) % RIDERS.length]!;
    const { fits, may } = DEEDS[name]!;
    // They part now and then only, and most of what they do is allowed.
    if (name in RIDER_DEEDS && name !== 'befriends' && pick(6) > 0) continue;
    if (fits?.(world, a, b) === false || (!may(world, a, b) && pick(5) > 0)) continue;
    past.push(`${a} ${name} (${b})`);
    expect({ past, wrong: await act(name, a, b, past.length) }).toEqual({ past, wrong: [] });
  }
});
