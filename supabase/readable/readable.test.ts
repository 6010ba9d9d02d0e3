/*
 * Runs every write of riders and guides against a real database and checks that what the server
 * accepts can be read back in a known shape. Valid records teach the test which kinds of values
 * stand where; odd variants are then sent, and the accepted ones are compared with that.
 * `beforeAll` fills `world`, which the entries read only when called.
 */
import {
  anna,
  backend,
  becomeGuide,
  guide,
  publishRoute,
  publishTrip,
  startGuides,
} from '@/test/guides';
import { oddRecords } from '@/test/oddValues';
import { signIn } from '@/test/signIn';

import { GUIDE_WRITES } from './guideWrites';
import { PHOTO, RIDER_WRITES } from './riderWrites';
import { ID, world } from './write';

/*
 * Whatever one rider gets stored, the phones of all others must be able to read. Odd records go through
 * all that writes for others; somebody else reads after each one that the server took.
 */

const MOST_CHARACTERS = 100_000;

const TIME = /^\d{4}-\d\d-\d\d(T[\d:.]+(Z|[+-]\d\d:\d\d))?$/;
const kindOf = (value: unknown) => {
  if (Array.isArray(value)) return 'list';
  if (value === null) return 'nothing';
  return typeof value === 'string' && TIME.test(value) ? 'time' : typeof value;
};

/** Which kinds of values stand where, such as "0.photos.* string". */
function shape(value: unknown, path = ''): string[] {
  const own = `${path} ${kindOf(value)}`;
  if (typeof value !== 'object' || value === null) return [own];
  // Indexes of the outermost list stay, as each place there is a different answer; deeper ones
  // become `*`, so lists of any length compare alike.
  const parts = Object.entries(value).flatMap(([key, part]) =>
    shape(part, `${path}.${path !== '' && Array.isArray(value) ? '*' : key}`),
  );
  return [own, ...parts];
}

beforeAll(async () => {
  await startGuides();
  await becomeGuide(guide);
  // `world` is filled in place, because the modules with the entries hold the same object.
  Object.assign(world, { program: await publishRoute(), trip: await publishTrip(), group: ID });
  await backend.db.query(
    `insert into private.catalogs values ('places', 1, '{}', '[{"id": "quarry"}]');`,
  );
  await backend.db.query('select private.join_trip($1, $2)', [world.trip, anna.id]);
  await backend.db.query('insert into private.recording_groups (id) values ($1)', [world.group]);
  // Both the guide and Анна join the recording group and share in it, since the guide writes to it
  // and Анна reads it.
  await backend.db.query(
    `select private.join_recording($1, rider), private.share_recording(rider, $1, true)
     from unnest($2::uuid[]) rider`,
    [world.group, [guide.id, anna.id]],
  );
  const photo = new Blob(['a photo'], { type: 'image/jpeg' });
  const bucket = guide.client.storage.from('classified-photos');
  const { error } = await bucket.upload(guide.id + PHOTO, photo);
  if (error) throw error;
});
afterAll(() => backend.close());

const FORGET = `delete from private.askings; delete from private.commands; delete from private.event_saves`;

// The two tables are merged by name, so a name used in both would drop the rider's entry without
// notice.
test.each(Object.entries({ ...RIDER_WRITES, ...GUIDE_WRITES }))(
  '%s: what is taken can be read',
  async (_name, write) => {
    const read = async () => {
      const answer = await write.read();
      await backend.db.exec(`${write.clean}; ${FORGET}`);
      return answer;
    };
    // One sign-in is enough for the whole test, as each entry has a single reader.
    await signIn(write.reader?.() ?? anna);
    const valid = write.sent();
    const empty = Object.fromEntries((write.optional ?? []).map((field) => [field, null]));
    const known = new Set<string>();
    for (const record of [valid, { ...valid, ...empty }]) {
      expect((await write.send(record)).error).toBeNull();
      for (const part of shape(await read())) known.add(part);
    }

    const spoiled: string[] = [];
    let taken = 0;
    for (const record of oddRecords(valid)) {
      const { error } = await write.send(record);
      if (error) continue;
      taken += 1;
      // The message of a failed read is a bare string, which no valid answer is, so it counts as
      // odd.
      const answer = await read().catch((failure: Error) => `${failure.message}`);
      // A text may also be written like a time.
      const isKnown = (part: string) =>
        known.has(part) || known.has(part.replace(/ time$/, ' string'));
      const odd = shape(answer).filter((part) => !isKnown(part));
      if (JSON.stringify(answer).length > MOST_CHARACTERS) odd.push('megabytes');
      if (odd.length > 0) spoiled.push(`${JSON.stringify(record).slice(0, 600)} → ${odd.join()}`);
    }
    expect(spoiled).toEqual([]);
    // Guards against a pass in which every odd record was refused and nothing was read.
    expect(taken).toBeGreaterThan(0);
  },
);
