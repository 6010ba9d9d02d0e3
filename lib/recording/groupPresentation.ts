import type { Coordinate } from '@/lib/geo/coordinate';
import { serverTime } from '@/lib/time/serverTime';

import type { GroupMember, RecordingGroup } from './groups';

/* What others may see of a member, in the same words and by the same rules everywhere. */

const POSITION_HOLDS_MS = 900_000;
const FRESH_MS = 30_000;
const ONLINE_MS = 60_000;
/** Clocks differ: a report from the near future is a report of now. */
const AHEAD_MS = 30_000;

/** Of a missing or broken time: not a number, which no comparison holds for. */
function ageOf(time: string | null | undefined, now: number): number {
  return time ? now - Date.parse(time) : NaN;
}

type LocatedMember = GroupMember & { lat: number; lng: number };

/** Whether the map may show where this member is. */
export function hasMemberPosition(
  member: GroupMember,
  now = serverTime(),
): member is LocatedMember {
  return (
    member.sharing &&
    Number.isFinite(member.lat) &&
    Number.isFinite(member.lng) &&
    ageOf(member.measuredAt, now) < POSITION_HOLDS_MS
  );
}

/** Whether the shown position may be out of date. */
export function isPositionOld(member: GroupMember, now: number): boolean {
  return ageOf(member.measuredAt, now) > FRESH_MS;
}

const ACTIVITY = {
  ready: 'готов к заезду',
  recording: 'записывает',
  paused: 'на паузе',
  finished: 'завершил запись',
} as const;

const HIDDEN = 'позиция скрыта';

export function memberStatus(member: GroupMember, now = serverTime()): string {
  const silence = ageOf(member.lastSeenAt, now);
  const isOnline = silence >= -AHEAD_MS && silence < ONLINE_MS;
  const contact = Number.isNaN(silence) ? 'Связь не подтверждена' : 'Нет связи';
  const isFresh = ageOf(member.measuredAt, now) < FRESH_MS;
  const position = isFresh ? 'позиция обновляется' : 'нет свежей позиции';
  return [
    isOnline ? 'На связи' : contact,
    isOnline ? ACTIVITY[member.activity ?? 'ready'] : undefined,
    member.sharing ? position : HIDDEN,
  ]
    .filter(Boolean)
    .join(' · ');
}

export interface MemberMarker {
  coordinate: Coordinate;
  members: LocatedMember[];
}

const ONE_MARKER_M = 40;
const METRES_PER_DEGREE = 111_000;

function metresBetween([lng, lat]: Coordinate, member: LocatedMember): number {
  const across = (lng - member.lng) * Math.cos((member.lat * Math.PI) / 180);
  return Math.hypot(across, lat - member.lat) * METRES_PER_DEGREE;
}

/** The other members on the map. Those who stand together share a marker, at the first one's place. */
export function mapMemberGroups(
  members: readonly GroupMember[],
  ownId: string | null,
  now = serverTime(),
): MemberMarker[] {
  const markers: MemberMarker[] = [];
  for (const member of members) {
    if (member.id === ownId || !hasMemberPosition(member, now)) continue;
    const near = markers.find(({ coordinate }) => metresBetween(coordinate, member) < ONE_MARKER_M);
    if (near) near.members.push(member);
    else markers.push({ coordinate: [member.lng, member.lat], members: [member] });
  }
  return markers;
}

const HIDING = 'передача остановлена; скрытие ещё не подтверждено';

/** The status in the list of participants, where the rider also reads about themselves. */
export function groupMemberStatus(
  member: GroupMember,
  isSelf: boolean,
  sharingLocally: boolean,
  pendingHide: boolean,
  now = serverTime(),
): string {
  if (!isSelf || sharingLocally) return memberStatus(member, now);
  const status = memberStatus({ ...member, sharing: false }, now);
  return pendingHide || member.sharing ? status.replace(HIDDEN, HIDING) : status;
}

const NAMED = 3;

export function groupSummary(group: RecordingGroup, ownId: string | null) {
  const others = group.members.filter(({ id }) => id !== ownId);
  const waiting = (group.invitations ?? []).filter(({ status }) => status === 'pending').length;
  const names = others.slice(0, NAMED).map(({ name }) => name);
  const more = others.length > NAMED ? ` и ещё ${others.length - NAMED}` : '';
  return {
    others,
    title:
      (others.length > 0 ? `С вами ${others.length}` : 'Вы один') +
      (waiting > 0 ? ` · Ждём ${waiting}` : ''),
    names: others.length > 0 ? names.join(', ') + more : 'Другие участники ещё не присоединились',
  };
}

export function sharingDescription(
  sharingLocally: boolean,
  serverSharing: boolean,
  pendingHide: boolean,
): string {
  if (pendingHide) return 'Передача остановлена. Скроем последнюю точку при появлении сети.';
  if (sharingLocally) return 'Участникам этой поездки, в том числе на паузе';
  if (serverSharing) {
    return 'Передача выключена. Последняя точка ещё может быть видна участникам.';
  }
  return 'Участники не видят вашу позицию';
}
