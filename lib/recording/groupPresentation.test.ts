/*
 * Checks the limits in time and distance at which a member's status, position and marker change.
 */
import { hasMemberPosition, mapMemberGroups, memberStatus } from './groupPresentation';
import type { GroupMember } from './groups';

const NOW = Date.UTC(2026, 4, 2, 9);
/**
 * A negative age gives a time ahead of NOW.
 */
const ago = (ms: number) => new Date(NOW - ms).toISOString();

const member = (changes: Partial<GroupMember> = {}): GroupMember => ({
  id: 'a',
  name: 'Аня',
  sharing: true,
  lat: 55,
  lng: 37,
  measuredAt: ago(1000),
  lastSeenAt: ago(1000),
  activity: 'recording',
  ...changes,
});

// Contact holds below 60 s of silence and up to 30 s ahead of now. The activity is named only
// while in contact, and null reads as ready.
test.each<[string, Partial<GroupMember>]>([
  ['На связи · записывает · позиция обновляется', { lastSeenAt: ago(59_999) }],
  ['Нет связи · позиция обновляется', { lastSeenAt: ago(60_000) }],
  ['На связи · записывает · позиция обновляется', { lastSeenAt: ago(-30_000) }],
  ['Нет связи · позиция обновляется', { lastSeenAt: ago(-30_001) }],
  ['Связь не подтверждена · позиция обновляется', { lastSeenAt: null }],
  ['На связи · готов к заезду · нет свежей позиции', { activity: null, measuredAt: ago(30_000) }],
  ['Нет связи · позиция скрыта', { lastSeenAt: ago(90_000), sharing: false }],
])('reads "%s"', (text, changes) => {
  expect(memberStatus(member(changes), NOW)).toBe(text);
});

// An unreadable time gives NaN, for which no comparison holds, so the position isn't shown.
test.each<[boolean, Partial<GroupMember>]>([
  [true, { measuredAt: ago(899_999) }],
  [false, { measuredAt: ago(900_000) }],
  [false, { measuredAt: 'yesterday' }],
  [false, { sharing: false }],
  [false, { lat: null }],
])('a position that may be shown: %p for %p', (shown, changes) => {
  expect(hasMemberPosition(member(changes), NOW)).toBe(shown);
});

// Distance is taken from the marker's own place, not from its latest member: m30 is within the 40
// m limit, but m60 is 60 m from m0 and starts a new marker.
test('riders who stand together share the marker of the first', () => {
  const metresNorth = (id: string, metres: number) => member({ id, lat: 55 + metres / 111_000 });
  const row = [metresNorth('me', 0), ...[0, 30, 60].map((m) => metresNorth(`m${m}`, m))];
  const markers = mapMemberGroups(row, 'me', NOW);
  expect(markers.map(({ members }) => members.map(({ id }) => id))).toEqual([
    ['m0', 'm30'],
    ['m60'],
  ]);
  expect(markers[0]?.coordinate).toEqual([37, 55]);
});
