import { readFileSync } from 'node:fs';
import path from 'node:path';
import { Readable } from 'node:stream';

import { mediaFacts, tellingParts } from './mediaFacts';

const photo = readFileSync(path.join(__dirname, '../../supabase/seed/clubs/odin-bak.jpg'));

/** A recording of 12.5 seconds, as far as its head says. */
function recording(isLong: boolean): Buffer {
  const header = Buffer.alloc(40);
  header[0] = isLong ? 1 : 0;
  header.writeUInt32BE(1000, isLong ? 20 : 12);
  if (isLong) header.writeBigUInt64BE(12_500n, 24);
  else header.writeUInt32BE(12_500, 16);
  return Buffer.concat([Buffer.from('\0\0\0\x18ftypM4A \0\0mvhd', 'latin1'), header]);
}

test('a phone learns how large a photo is, and how long a recording', () => {
  const { width, height } = mediaFacts('image', photo)!;
  expect([width, height]).toEqual([expect.any(Number), expect.any(Number)]);
  expect(mediaFacts('audio', recording(false))).toEqual({ duration: 12.5 });
  expect(mediaFacts('video', recording(true))).toEqual({ duration: 12.5 });
});

test('the length of a film is found behind its pictures, and the film is never in memory', async () => {
  const head = Buffer.from('\0\0\0\x18ftypmp42');
  const pictures = Array<Buffer>(100).fill(Buffer.alloc(65_536));
  const [end, rest] = [recording(false).subarray(0, 22), recording(false).subarray(22)];
  const parts = await tellingParts('video', Readable.from([head, ...pictures, end, rest]));
  expect(mediaFacts('video', parts)).toEqual({ duration: 12.5 });
  expect(parts.length).toBeLessThan(1_000_000);
});

/** A part of a picture with more parts inside; its head may lie about the length. */
function box(name: string, inside: Buffer, length = 8 + inside.length): Buffer {
  const head = Buffer.alloc(8);
  head.writeUInt32BE(length);
  head.write(name, 4, 'latin1');
  return Buffer.concat([head, inside]);
}

// Whoever reads on after each part never gets past an empty one.
const sizes = box('iprp', box('ipco', box('ispe', Buffer.alloc(40), 0)));
const endless = Buffer.concat([
  box('ftyp', Buffer.from('heic\0\0\0\0heic')),
  box('meta', Buffer.concat([Buffer.alloc(4), sizes])),
]);

test.each([
  ['image', endless],
  ['image', recording(false)],
  ['video', photo],
  ['audio', Buffer.from('<script>')],
  ['image', Buffer.alloc(0)],
] as const)('what is no %s is refused', (kind, file) => {
  expect(mediaFacts(kind, file)).toBeNull();
});
