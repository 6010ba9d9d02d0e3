/*
 * Feeds table rows into the message and point validators. A row overrides some fields of one valid
 * text message or point, so the verdict hangs on those fields alone. The last test covers the line
 * that stands in for a message without text.
 */
import {
  messagePreview,
  validatePayload,
  validLocation,
  type MessagePayload,
} from './messagePayload';

/**
 * The last two digits give way to 10, 11 and so on, so ids(11) ends in 10 to 20 and stays distinct
 * and well formed.
 */
const ID = '0C9A6DB0-3C7B-4C1B-9F0E-000000000001';
const ids = (count: number) =>
  Array.from({ length: count }, (_, index) => `${ID.slice(0, -2)}${String(10 + index)}`);
const point = { latitude: 60, longitude: 30 };

// Null means accepted. The motorcycle takes two UTF-16 units, so 2000 of them have a length of
// 4000 and pass only because code points are counted.
test.each<[string | null, Partial<Record<keyof MessagePayload, unknown>>]>([
  [null, { text: '🏍'.repeat(2000) }],
  ['invalid_message', { text: '🏍'.repeat(2001) }],
  ['invalid_message', { text: ' \n ' }],
  ['invalid_message', { v: 1 }],
  ['invalid_message', { kind: 'sticker' }],
  ['invalid_message', { attachmentIds: ids(1) }],
  ['invalid_attachments', { attachmentIds: [ID, ID] }],
  [null, { replyToId: ID }],
  ['invalid_reply', { replyToId: 'first' }],
  [null, { kind: 'media', text: '', attachmentIds: ids(10) }],
  ['invalid_attachments', { kind: 'media', attachmentIds: ids(11) }],
  ['invalid_attachments', { kind: 'media' }],
  ['invalid_attachments', { kind: 'voice', attachmentIds: ids(2) }],
  [null, { kind: 'location', location: point }],
  ['invalid_location', { kind: 'location', location: point, attachmentIds: ids(1) }],
  ['invalid_location', { kind: 'location' }],
])('a message is %s: %j', (code, fields) => {
  // The cast lets rows break the type on purpose, as with v: 1.
  const check = () => validatePayload({ v: 2, kind: 'text', text: 'Едем', ...fields } as never);
  if (code) expect(check).toThrow(code);
  else expect(check).not.toThrow();
});

test.each([
  [true, { latitude: 90, accuracyM: 0, capturedAt: '2026-05-02T07:00:00Z' }],
  [false, { latitude: 90.000001 }],
  [false, { latitude: NaN }],
  [false, { accuracyM: 100_001 }],
  [false, { capturedAt: 'вчера' }],
  [false, { label: null }],
  [true, { sourceRef: { kind: 'place', id: 'x'.repeat(200) } }],
  [false, { sourceRef: { kind: 'place', id: 'x'.repeat(201) } }],
  [false, { sourceRef: { kind: 'track', id: 'osm:1' } }],
])('a point is valid (%s): %j', (isValid, fields) => {
  // NaN fails since both range comparisons are false; a null label fails since only undefined
  // counts as missing.
  expect(validLocation({ ...point, ...fields })).toBe(isValid);
});

test('one line stands for a message without words', () => {
  const preview = (kind: MessagePayload['kind'], label = '') =>
    messagePreview({ kind, text: '', location: { ...point, label } });
  expect([preview('location'), preview('location', 'Брод'), preview('voice')]).toEqual([
    'Метка на карте',
    'Брод',
    'Голосовое сообщение',
  ]);
  // Deletion wins even over text that is still there.
  expect(messagePreview({ kind: 'media', text: 'Подъём' }, true)).toBe('Сообщение удалено');
});
