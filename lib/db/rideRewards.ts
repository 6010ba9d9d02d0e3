import { callBackend } from '@/lib/account/callBackend';

/** Has the server grant the ride's experience points, once however often it is asked. */
export function awardSessionXP(
  { profileId, sessionId }: { profileId: string; sessionId: string },
  signal?: AbortSignal,
): Promise<number> {
  const parse = (points: unknown) => (typeof points === 'number' ? points : 0);
  return callBackend('award_session_xp', { target_session_id: sessionId }, parse, {
    owner: profileId,
    signal,
  });
}

/** Has the server look which badges the rider has earned by now. */
export function checkAndAwardBadges(profileId: string, signal?: AbortSignal): Promise<unknown[]> {
  const parse = (badges: unknown) => (Array.isArray(badges) ? badges : []);
  return callBackend('refresh_profile_badges', { target_profile_id: profileId }, parse, {
    owner: profileId,
    signal,
  });
}
