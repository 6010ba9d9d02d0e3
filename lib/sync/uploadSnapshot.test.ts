/*
 * Follows a finished ride from the texts it is frozen into, through their parsing, to their
 * storage and release. buildUploadSnapshot turns a ride and its points into a manifest and chunk
 * texts, parseManifest and parseChunk read them back, and persistUpload stores them for the ride.
 * The tests compare texts, digests and byte counts, spoil sound input to see it refused, and
 * interrupt storing to see that nothing is left behind.
 */
import { getLocalSession } from '@/lib/db/sessions';
import { randomUuid, sha256 } from '@/lib/platform/crypto';
import { finishedRide } from '@/test/rides';
import { pointAt } from '@/test/trackPoints';

import {
  metadataToLocalSession,
  tupleToTrackPoint,
  utf8ByteLength,
  type UploadManifest,
} from './uploadFormat';
import { buildUploadSnapshot, uploadContext, type UploadSnapshot } from './uploadSnapshot';
import { persistUpload, readUploadChunk, readUploadMarker, releaseToLegacy } from './uploadStore';
import { parseChunk, parseManifest } from './uploadValidation';

const owner = randomUuid();
const track = (count: number) => Array.from({ length: count }, (_, index) => pointAt(index));

async function storedRide() {
  return (await getLocalSession(await finishedRide(owner)))!;
}

/**
 * Builds the snapshot without storing it; tests that need it in the database pass it to
 * persistUpload themselves. A chunk holds up to 500 points, so 501 give two.
 */
async function frozen(count = 3): Promise<{ id: string; snapshot: UploadSnapshot }> {
  const ride = await storedRide();
  return {
    id: ride.id,
    snapshot: await buildUploadSnapshot(ride, track(count), randomUuid(), sha256),
  };
}

it('freezes a ride so that it can be read back whole', async () => {
  const ride = await storedRide();
  const points = track(1001);
  // Half a millisecond later is still the same whole millisecond, so 1001 points have 1000
  // distinct times. Point 500 is also the first of the second chunk, which puts a segment start on
  // a chunk border.
  points[500] = { ...points[500]!, timestamp: points[499]!.timestamp + 0.5, segmentStart: true };
  const { manifestText, manifestSha256, chunks } = await buildUploadSnapshot(
    ride,
    points,
    randomUuid(),
    sha256,
  );

  const manifest = parseManifest(manifestText);
  expect(manifestSha256).toBe(await sha256(manifestText));
  expect(manifest).toMatchObject({
    point_count: 1001,
    chunk_count: 3,
    expected_unique_timestamps: 1000,
  });
  expect(manifest.chunks[2]).toEqual({
    index: 2,
    first_point_index: 1000,
    point_count: 1,
    byte_length: Buffer.byteLength(chunks[2]!.payloadText),
    sha256: await sha256(chunks[2]!.payloadText),
  });
  // metadataToLocalSession doesn't return these three fields, so they are taken out before the
  // comparison.
  const { elapsedSec: _e, activeSince: _a, clockRevision: _c, ...expected } = ride;
  expect(metadataToLocalSession(manifest.metadata, ride.id, owner)).toEqual(expected);
  // Tuple indexes run on through the whole ride, so each chunk is parsed with its own first index:
  // 0, 500 and 1000.
  const readBack = chunks.flatMap(({ payloadText }, index) =>
    parseChunk(payloadText, index * 500).map(tupleToTrackPoint),
  );
  expect(readBack).toEqual(points.map((point) => ({ segmentStart: false, ...point })));
});

// The texts are compared as strings, because comparing parsed objects would overlook a changed key
// order, though that changes the digest. Fixed ids, times and digest make the manifest repeatable.
it('writes the keys in the order that the digests rest on', async () => {
  const ride = { ...(await storedRide()), id: '00000000-0000-4000-8000-000000000001' };
  const { manifestText, chunks } = await buildUploadSnapshot(
    { ...ride, startedAt: '2026-05-02T07:00:00.000Z', finishedAt: '2026-05-02T08:00:00.000Z' },
    [pointAt(0)],
    '00000000-0000-4000-8000-000000000002',
    async () => 'ab'.repeat(32),
  );
  expect(chunks[0]!.payloadText).toBe('[[0,1777705200000,54.9,38.2,150,36,0,5,false]]');
  expect(manifestText).toBe(
    '{"protocol":2,"encoding":"velq-session-chunks-1",' +
      '"upload_id":"00000000-0000-4000-8000-000000000002",' +
      '"session_id":"00000000-0000-4000-8000-000000000001",' +
      '"metadata":{"type":"enduro","started_at":"2026-05-02T07:00:00.000Z",' +
      '"finished_at":"2026-05-02T08:00:00.000Z","duration_sec":600.4,"distance_m":2500.5,' +
      '"max_speed_kmh":61.5,"avg_speed_kmh":32.25,"elevation_gain_m":40.7,"motorcycle_id":null,' +
      '"recording_context":{"kind":"personal"}},' +
      '"point_count":1,"chunk_count":1,"expected_unique_timestamps":1,' +
      '"chunks":[{"index":0,"first_point_index":0,"point_count":1,"byte_length":46,' +
      `"sha256":"${'ab'.repeat(32)}"}]}`,
  );
});

it.each([
  ['event', 'Выезд'],
  ['race', 'Гонка'],
  ['quick_group', 'Группа'],
] as const)('calls a %s without a title by its kind', (kind, title) => {
  const context = { kind, id: randomUuid(), title: ' ', date: null };
  expect(uploadContext(context)).toEqual({ ...context, title });
  expect(uploadContext({ ...context, title: 'Хард' })).toEqual({ ...context, title: 'Хард' });
});

it('refuses to freeze what the server would refuse', async () => {
  const ride = await storedRide();
  const build = (changes: object, points = track(2), digest = sha256) =>
    buildUploadSnapshot({ ...ride, ...changes }, points, randomUuid(), digest);
  await expect(build({ finishedAt: null })).rejects.toThrow('invalid_payload');
  await expect(build({ startedAt: '2026-05-02T10:00:00+03:00' })).rejects.toThrow(
    'invalid_payload',
  );
  await expect(build({}, [pointAt(0, 0, { alt: NaN })])).rejects.toThrow('invalid_payload');
  await expect(build({}, track(2), async () => 'AB'.repeat(32))).rejects.toThrow('invalid_digest');
  // Has a length, one over the limit, but no points, so the refusal has to come from the length
  // before any point is read.
  const endless = { length: 1_000_001 } as never;
  await expect(build({}, endless)).rejects.toThrow('limit_exceeded');
});

describe('a manifest', () => {
  let sound: UploadManifest;
  beforeAll(async () => {
    // With 501 points there is a second chunk to misplace: it must start at 500, and 501 would
    // leave a gap. The cases spread this object into new ones, so it stays sound for the next
    // case.
    sound = JSON.parse((await frozen(501)).snapshot.manifestText);
  });
  const [first, second] = [0, 1];

  it.each<[string, string, (manifest: UploadManifest) => unknown]>([
    ['an extra key', 'invalid_payload', (m) => ({ ...m, extra: 1 })],
    ['another protocol', 'protocol_mismatch', (m) => ({ ...m, protocol: 3 })],
    ['too many points', 'limit_exceeded', (m) => ({ ...m, point_count: 1_000_001 })],
    ['another number of chunks', 'invalid_payload', (m) => ({ ...m, chunk_count: 1 })],
    ['no times', 'invalid_payload', (m) => ({ ...m, expected_unique_timestamps: 0 })],
    [
      'a digest in capitals',
      'invalid_payload',
      (m) => ({ ...m, chunks: [{ ...m.chunks[first], sha256: 'A'.repeat(64) }, m.chunks[second]] }),
    ],
    [
      'chunks out of place',
      'invalid_payload',
      (m) => ({ ...m, chunks: [m.chunks[first], { ...m.chunks[second], first_point_index: 501 }] }),
    ],
    [
      'an event without a title',
      'invalid_payload',
      (m) => ({
        ...m,
        metadata: {
          ...m.metadata,
          recording_context: { kind: 'event', id: m.session_id, title: '', date: null },
        },
      }),
    ],
  ])('with %s is refused: %s', (_name, code, change) => {
    expect(() => parseManifest(JSON.stringify(change(sound)))).toThrow(code);
  });
});

// In turn: no points, not a list, a first index other than 0, eight fields instead of nine, a
// latitude as a string, a number for the boolean, and a negative time.
it.each([
  ['[]'],
  ['{}'],
  ['[[1,0,0,0,0,0,0,0,false]]'],
  ['[[0,0,0,0,0,0,0,0]]'],
  ['[[0,0,"55",0,0,0,0,0,false]]'],
  ['[[0,0,0,0,0,0,0,0,1]]'],
  ['[[0,-1,0,0,0,0,0,0,false]]'],
])('refuses the chunk %s', (text) => {
  expect(() => parseChunk(text)).toThrow('invalid_payload');
});

it('counts bytes as UTF-8 has them', () => {
  // The samples cover characters of one to four bytes and a lone surrogate of either half. The
  // motorcycle is a surrogate pair and a variation selector: 3 units, but 4 + 3 = 7 bytes.
  for (const text of ['abc', 'тропа', '€', '🏍️', 'a\ud83c', '\udfcd']) {
    expect(utf8ByteLength(text)).toBe(Buffer.byteLength(text));
  }
});

it('keeps the first decision on how a ride goes up', async () => {
  const { id, snapshot } = await frozen(501);
  const marker = await persistUpload(owner, id, snapshot);
  // Differs from the stored snapshot in its id alone. Both later calls must return the first
  // marker, or a repeated run could switch to another upload halfway.
  const second = { ...snapshot, uploadId: randomUuid() };
  expect(await persistUpload(owner, id, second)).toEqual(marker);
  expect(await persistUpload(owner, id, null)).toEqual(marker);
  expect(await readUploadMarker(owner, id)).toEqual(marker);
  expect(await readUploadChunk(owner, id, 1)).toEqual(snapshot.chunks[1]);
  await expect(readUploadChunk(owner, id, 2)).rejects.toThrow('snapshot_missing');
});

it('lets go of a snapshot only when it is the stored one', async () => {
  const { id, snapshot } = await frozen();
  const marker = await persistUpload(owner, id, snapshot);
  // Only the digest differs, so a matching upload id is not enough to release the snapshot, and
  // the refusal must leave its chunks readable.
  const stale = { ...marker, manifestSha256: 'f'.repeat(64) } as typeof marker;
  await expect(releaseToLegacy(owner, id, stale)).rejects.toThrow('session_sync_cancelled');
  expect(await readUploadChunk(owner, id, 0)).toEqual(snapshot.chunks[0]);
  await releaseToLegacy(owner, id, marker);
  expect((await readUploadMarker(owner, id))?.protocol).toBe(1);
  await expect(readUploadChunk(owner, id, 0)).rejects.toThrow('snapshot_missing');
});

it('stores all of a snapshot or nothing', async () => {
  const { id, snapshot } = await frozen(2000);
  let checks = 0;
  const check = () => {
    checks += 1;
    // Ends the run at the eighth check. A marker left behind would stand for a snapshot that isn't
    // complete; afterwards a full try must still succeed, down to chunk 3, the last of the four
    // that 2000 points make.
    if (checks === 8) throw new Error('killed');
  };
  await expect(persistUpload(owner, id, snapshot, check)).rejects.toThrow('killed');
  expect(await readUploadMarker(owner, id)).toBeNull();
  await persistUpload(owner, id, snapshot);
  expect(await readUploadChunk(owner, id, 3)).toEqual(snapshot.chunks[3]);
});
