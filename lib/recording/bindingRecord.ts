import { captureAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { isRecord } from '@/lib/backend/record';
import { mutateRideData, readRideData } from '@/lib/db/rideData';
import { recordingLifecycle, useSessionStore } from '@/lib/stores/sessionStore';

import type { GroupActivation, RideBinding } from './rideBinding';

/* What is stored with a ride about its group. */

const KIND = 'binding';
const JOIN_KIND = 'join';

export const changedRide = () => new Error('session_changed');

export function parseActive(value: unknown): GroupActivation {
  const isActivation =
    isRecord(value) &&
    (value.groupId === null || typeof value.groupId === 'string') &&
    Number.isSafeInteger(value.revision) &&
    (value.revision as number) >= 0;
  if (!isActivation) throw new Error('Некорректный ответ компании.');
  return value as unknown as GroupActivation;
}

/** The account's running ride, with a test for after each wait; fails when there is none. */
export function captureRide() {
  const { isRecording, sessionId, ownerId } = useSessionStore.getState();
  if (
    !getSocialAuthIdentity() ||
    !isRecording ||
    !sessionId ||
    ownerId !== getSocialAuthIdentity()
  ) {
    throw changedRide();
  }
  const account = captureAccount();
  const { generation } = recordingLifecycle();
  const isCurrent = () => {
    const ride = useSessionStore.getState();
    const lifecycle = recordingLifecycle();
    return (
      account.isCurrent() &&
      ride.isRecording &&
      ride.sessionId === sessionId &&
      lifecycle.generation === generation &&
      !lifecycle.finishing
    );
  };
  return { account, ownerId: account.accountId, sessionId, isCurrent };
}

export const readBinding = (ownerId: string, sessionId: string) =>
  readRideData<RideBinding>(ownerId, sessionId, KIND);

export const storeBinding = (binding: RideBinding) =>
  mutateRideData<RideBinding>(binding.ownerId, binding.sessionId, KIND, () => binding);

export function withoutPending({ pending: _, ...binding }: RideBinding): RideBinding {
  return binding;
}

/** The server won't activate this group: the ride may move to any other again. */
export async function dropPending(
  ownerId: string,
  sessionId: string,
  groupId: string,
): Promise<void> {
  await mutateRideData<RideBinding>(ownerId, sessionId, KIND, (known) =>
    known?.pending?.groupId === groupId ? withoutPending(known) : known,
  );
}

/** The group of an invitation that the rider has accepted, until the ride is bound to it. */
interface Joining {
  groupId: string;
}

export const readJoining = (ownerId: string, sessionId: string) =>
  readRideData<Joining>(ownerId, sessionId, JOIN_KIND);

export const storeJoining = (ownerId: string, sessionId: string, groupId: string) =>
  mutateRideData<Joining>(ownerId, sessionId, JOIN_KIND, () => ({ groupId }));

export const dropJoining = (ownerId: string, sessionId: string, groupId: string) =>
  mutateRideData<Joining>(ownerId, sessionId, JOIN_KIND, (joining) =>
    joining?.groupId === groupId ? null : joining,
  );
