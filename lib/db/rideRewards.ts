import { supabase } from '@/lib/backend/client';

/** Has the server grant the ride's experience points, once however often it is asked. */
export async function awardSessionXP(
  { sessionId }: { profileId: string; sessionId: string },
  signal?: AbortSignal,
): Promise<number> {
  const request = supabase.rpc('award_session_xp', { target_session_id: sessionId });
  const { data, error } = await (signal ? request.abortSignal(signal) : request);
  if (error) throw error;
  return (data as number | null) ?? 0;
}

/** Has the server look which badges the rider has earned by now. */
export async function checkAndAwardBadges(
  profileId: string,
  signal?: AbortSignal,
): Promise<unknown[]> {
  const request = supabase.rpc('refresh_profile_badges', { target_profile_id: profileId });
  const { data, error } = await (signal ? request.abortSignal(signal) : request);
  if (error) throw error;
  return (data as unknown[] | null) ?? [];
}
