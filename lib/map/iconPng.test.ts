/*
 * Takes a bundled icon that is accepted and damages it in one place at a time, to show which check
 * refuses it. Sums are recomputed after header edits and for added chunks; otherwise the checksum
 * would fail first and hide the rule under test.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { crc32 } from 'node:zlib';

import { pngBytes } from './iconPng';

const icon = readFileSync(path.join(__dirname, '../../assets/map-markers/race.png'));
/**
 * The 8-byte signature plus the header chunk: length 4, type 4, data 13 and sum 4.
 */
const HEADER_END = 33;

/** The icon with one byte of its header changed; the header's sum fits again. */
function withHeader(offset: number, value: number): Buffer {
  const png = Buffer.from(icon);
  png[offset] = value;
  // The sum covers the chunk's type and data, bytes 12 to 28, but not its length.
  png.writeUInt32BE(crc32(png.subarray(12, 29)), 29);
  return png;
}

function chunk(type: string, data = ''): Buffer {
  const body = Buffer.from(type + data);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  const sum = Buffer.alloc(4);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, sum]);
}

function withChunk(added: Buffer): Buffer {
  return Buffer.concat([icon.subarray(0, HEADER_END), added, icon.subarray(HEADER_END)]);
}

const withWrongSum = Buffer.from(icon);
// The end chunk takes the last 12 bytes and the sum before it 4 more, so the flipped bit lies
// ahead of both and that sum no longer fits.
withWrongSum[icon.length - 30] = (icon[icon.length - 30] ?? 0) ^ 1;

test('takes the pictures that come with the app, with or without notes inside', () => {
  expect(Buffer.from(pngBytes(icon.toString('base64')))).toEqual(icon);
  const annotated = withChunk(chunk('tEXt', 'Title\0Race'));
  expect(pngBytes(annotated.toString('base64'))).toHaveLength(annotated.length);
});

// Offset 19 is the lowest byte of the width, 24 the bit depth, 25 the colour type and 28 the
// interlace method. The GIF text is padded to 60 bytes to get past the minimum of 45.
test.each([
  ['65 wide', withHeader(19, 65)],
  ['of 16 bits', withHeader(24, 16)],
  ['of an unknown colour type', withHeader(25, 5)],
  ['interlaced', withHeader(28, 1)],
  ['animated', withChunk(chunk('acTL', '\0\0\0\x01\0\0\0\0'))],
  ['with a wrong sum', withWrongSum],
  ['with a byte behind its end', Buffer.concat([icon, Buffer.alloc(1)])],
  ['without its end', icon.subarray(0, -12)],
  ['without image data', Buffer.concat([icon.subarray(0, HEADER_END), chunk('IEND')])],
  ['not a PNG', Buffer.from('GIF89a'.padEnd(60))],
  ['empty', Buffer.alloc(0)],
])('refuses an icon %s', (_, png) => {
  expect(() => pngBytes(png.toString('base64'))).toThrow('Некорректный набор иконок');
});

// The line break replaces one of four characters, so the length remains a multiple of four and the
// alphabet has to refuse it. 87,388 is the next such multiple above the limit.
test.each([
  ['another alphabet', icon.toString('base64url')],
  ['no padding', icon.toString('base64').replace(/=+$/, '')],
  ['a line break', `${icon.toString('base64').slice(0, -4)}\nAAA`],
  ['too much text', 'A'.repeat(87_388)],
])('refuses %s', (_, text) => {
  expect(() => pngBytes(text)).toThrow('Некорректный набор иконок');
});
