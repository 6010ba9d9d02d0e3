/*
 * Combines an event with its meeting, which is read only for a signed-in rider, into one meeting
 * point.
 */
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';

import { getEvent, getMeeting } from './eventReads';
import { meetingPoint, type MeetingPoint } from './meetingPoint';

/** The meeting point of an event, kept fresh while the screen is seen. */
export function useMeetingPoint(eventId: string | null | undefined): MeetingPoint | null {
  const isSignedIn = !!useSocialAuthIdentity();
  const { data, error } = useQuery(
    eventId ? `meeting:${eventId}` : null,
    async (signal) => {
      // A failed meeting read counts as no meeting, while a failed event read fails the whole
      // query.
      const [event, meeting] = await Promise.all([
        getEvent(eventId!, signal),
        isSignedIn ? getMeeting(eventId!, signal).catch(() => null) : null,
      ]);
      return meetingPoint(event, meeting);
    },
    { everyMs: 30_000, anew: 'return' },
  );
  // An error hides the point even if data is there.
  return error ? null : (data ?? null);
}
