import { setSocialAuthIdentity } from '@/lib/account/identity';
import { randomUuid } from '@/lib/platform/crypto';
import { attachRideGroup } from '@/lib/recording/bindRide';
import { refreshGroup } from '@/lib/recording/groupCommand';
import type { RecordingGroup } from '@/lib/recording/groups';
import { hydrateRideBinding } from '@/lib/recording/loadBinding';
import { resetRideBinding } from '@/lib/recording/rideBinding';
import { inviteToRide } from '@/lib/recording/rideInvitations';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { startTestBackend, type TestBackend, type TestRider } from './backend';
import { setWallTime, wallTime } from './platform/clock';
import { signIn } from './signIn';
import { pointAt } from './trackPoints';

/* Riders who ride together: Anna, whose friends are Boris and Vera. */

export let backend: TestBackend;
export let anna: TestRider;
export let boris: TestRider;
export let vera: TestRider;

export async function startRiders(): Promise<void> {
  // The server takes no position from the future, and the tests let time go by.
  setWallTime(Date.now() - 3_600_000);
  backend = await startTestBackend();
  anna = await backend.createRider('Анна');
  boris = await backend.createRider('Борис');
  vera = await backend.createRider('Вера');
  await makeFriends(anna, boris);
  await makeFriends(anna, vera);
}

/** After each test: the next one begins without companies, and without trouble. */
export async function endCompanies(): Promise<void> {
  backend.trouble.clear();
  jest.restoreAllMocks();
  await backend.db.query('delete from private.recording_groups');
  setSocialAuthIdentity(null);
}

export async function makeFriends(a: TestRider, b: TestRider): Promise<void> {
  const [low, high] = [a.id, b.id].sort();
  await backend.db.query(
    `insert into public.friendships (user_low, user_high, requester_id, status)
      values ($1, $2, $1, 'accepted') on conflict do nothing`,
    [low, high],
  );
}

export const CUT_OFF = { message: expect.stringContaining('fetch failed') };
export const person = ({ id }: TestRider) => ({ id, name: '', avatar_url: null });

/** The app records a new ride of this rider. */
export async function ride(rider: TestRider): Promise<string> {
  await signIn(rider);
  resetRideBinding();
  const sessionId = randomUuid();
  useSessionStore.setState({ isRecording: true, isPaused: false, sessionId, ownerId: rider.id });
  await hydrateRideBinding();
  return sessionId;
}

/** What a rider does on another phone. */
export async function act(
  rider: TestRider,
  name: string,
  action: string,
  payload: Record<string, unknown>,
): Promise<{ data: RecordingGroup; error: { message: string } | null }> {
  return rider.client.rpc(name, {
    p_action: action,
    p_payload: payload,
    p_expected_owner: rider.id,
  }) as never;
}

export const seenBy = async (rider: TestRider, groupId: string) =>
  (await act(rider, 'recording_group', 'snapshot', { groupId })).data;
export const annaIn = (group: RecordingGroup) => group.members.find(({ id }) => id === anna.id)!;

/** Anna rides, Boris has come along by her invitation. */
export async function company(): Promise<{ rideId: string; groupId: string }> {
  const rideId = await ride(anna);
  const group = await inviteToRide(rideId, null, [person(boris)]);
  await attachRideGroup(group);
  const { error } = await act(boris, 'recording_invitations', 'accept', { groupId: group.id });
  expect(error).toBeNull();
  await refreshGroup(group.id);
  return { rideId, groupId: group.id };
}

/** The server moves the rider to a group, and its answer gets lost. */
export async function withoutActivation(join: () => Promise<void>): Promise<void> {
  const send = globalThis.fetch;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (String(init?.body).includes('"activate"')) throw new TypeError('fetch failed');
    return answer;
  });
  await expect(join()).rejects.toMatchObject(CUT_OFF);
  jest.restoreAllMocks();
}

export const here = (seconds = 0) => ({ ...pointAt(seconds), timestamp: wallTime() });
