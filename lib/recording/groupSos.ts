import { create } from 'zustand';

import { subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { errorMessage } from '@/lib/backend/errorMessage';
import { hasCode } from '@/lib/backend/failureText';
import { hasNoAnswer, socialError } from '@/lib/events/socialError';
import { randomUuid } from '@/lib/platform/crypto';
import { keyValue } from '@/lib/platform/keyValue';
import { measuredAt } from '@/lib/time/fixTime';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { rideTime } from '@/lib/tracking/rideTime';

import { captureRider, groupCommand } from './groupCommand';
import { renewGroup, useRecordingGroup, type RecordingGroup } from './groups';
import { useRideBinding } from './rideBinding';

/*
 * A call for help has one id until it is closed. It is stored before it is sent, so that a call
 * whose answer was lost is the same call when the rider tries again.
 */

const sosKey = (accountId: string, groupId: string) => `recording-sos:${accountId}:${groupId}`;

function callId(accountId: string, groupId: string, stored: string | null): string {
  const { group } = useRecordingGroup.getState();
  const known = group?.id === groupId ? group.incidents : [];
  const open = known.find(({ authorId, closedAt }) => authorId === accountId && !closedAt);
  if (open) return open.id;
  const isOver = known.some(({ id, closedAt }) => id === stored && closedAt);
  return stored && !isOver ? stored : randomUuid();
}

/** Calls for help. Nothing repeats it by itself: when it fails, the rider has to know. */
export async function sendGroupSos(groupId: string, point?: TrackPoint | null): Promise<void> {
  const account = captureRider();
  const key = sosKey(account.accountId, groupId);
  const place = point && {
    lat: point.lat,
    lng: point.lng,
    measuredAt: measuredAt(point.timestamp, rideTime.nowOfFixes()),
  };
  const send = async (commandId: string) => {
    // Storage that fails holds no call up: the server takes a repeated one for the one that is open.
    await keyValue.setItem(key, commandId).catch(() => undefined);
    account.assertCurrent();
    return groupCommand('sos', { groupId, commandId, ...place });
  };

  const stored = await keyValue.getItem(key).catch(() => null);
  const answer = await send(callId(account.accountId, groupId, stored)).catch((error: unknown) => {
    // Closed from another phone: what the rider wants now is a new call.
    if (hasCode(error, 'sos_closed')) return send(randomUuid());
    throw error;
  });
  renewGroup(answer);
}

export async function resolveGroupSos(
  groupId: string,
  incidentId: string,
): Promise<RecordingGroup> {
  const { accountId } = captureRider();
  const group = renewGroup(await groupCommand('resolve', { groupId, incidentId }));
  await keyValue.removeItem(sosKey(accountId, groupId)).catch(() => undefined);
  // It may have told that this call stands in the way of another group.
  useRideBinding.setState({ error: '' });
  return group;
}

/** Tells the group whether this rider comes to help, and answers the group as it is then. */
export async function answerGroupSos(
  groupId: string,
  incidentId: string,
  enabled: boolean,
): Promise<RecordingGroup> {
  return renewGroup(await groupCommand('help', { groupId, incidentId, enabled }));
}

/**
 * The last call for help that failed. It stays in sight, on every screen, until the next attempt, or
 * until the group turns out to have heard it.
 */
export const useSosFailure = create<{ groupId: string | null; text: string; calledAt: number }>()(
  () => ({ groupId: null, text: '', calledAt: 0 }),
);
subscribeSocialAuthIdentity(() => useSosFailure.setState({ groupId: null, text: '' }));

/**
 * Whether the group has had a call of this rider at that time of the server or later. It may be over
 * before this phone sees it open; one that was over before tells nothing of the next.
 */
export function isCallHeard(group: RecordingGroup, accountId: string | null, since: number) {
  return group.incidents.some(
    ({ authorId, closedAt }) =>
      authorId === accountId && (!closedAt || Date.parse(closedAt) > since),
  );
}

/** What went wrong around a call for help; `noAnswer` when nobody knows what became of it. */
export function sosError(
  error: unknown,
  noAnswer = 'Нет ответа сервера. Проверьте соединение и повторите действие.',
): string {
  if (hasNoAnswer(error)) return noAnswer;
  // The server refuses with a bare code. Other foreign words come from whoever stands before it.
  const isRefused = /^[a-z_]*$/.test(errorMessage(error));
  return socialError(error, isRefused ? undefined : noAnswer);
}
