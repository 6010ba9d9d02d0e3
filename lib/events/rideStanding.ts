import type { AttendanceRow } from './attendance';
import type { SocialEvent } from './event';
import type { EventInvitationRow } from './eventCompany';
import { eventHasEnded, eventParticipationEnded } from './eventTiming';

/** How a rider stands to an outing, and with it what the page offers. */
export type RideStanding =
  | 'company'
  | 'checking'
  /** The own participation is unknown, and with it what the rider may see. */
  | 'unknown'
  /** It is known that the rider isn't in the company, but not whether he could be. */
  | 'uncertain'
  | 'invited'
  | 'welcome'
  | 'cancelled'
  | 'ended'
  | 'closed'
  | 'declined'
  | 'uninvited';

interface KnownStanding {
  /** Undefined while it loads. */
  isInCompany: boolean | undefined;
  participationFailed: boolean;
  attendance: Pick<AttendanceRow, 'closed'> | undefined;
  /** Null for none; undefined while it loads. */
  invitation: EventInvitationRow['status'] | null | undefined;
  /** Of the attendance or the invitation. */
  detailsFailed: boolean;
}

export function isRideOpen(event: SocialEvent, now: number): boolean {
  return event.status === 'published' && !eventParticipationEnded(event, now);
}

export function rideStanding(event: SocialEvent, known: KnownStanding, now: number): RideStanding {
  const { isInCompany, attendance, invitation } = known;
  if (known.participationFailed) return 'unknown';
  if (isInCompany === undefined) return 'checking';
  if (isInCompany) return 'company';
  if (known.detailsFailed) return 'uncertain';
  if (!attendance || invitation === undefined) return 'checking';
  const isOpen = isRideOpen(event, now);
  // An invitation holds for as long as the day does.
  if (invitation === 'pending' && isOpen) return 'invited';
  const mayJoin = event.audience !== 'invite' || invitation === 'accepted';
  if (isOpen && !attendance.closed && mayJoin) return 'welcome';
  if (event.status === 'cancelled') return 'cancelled';
  if (eventHasEnded(event, now)) return 'ended';
  if (!isOpen || attendance.closed) return 'closed';
  return invitation === 'declined' ? 'declined' : 'uninvited';
}
