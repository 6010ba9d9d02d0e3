import { useEffect, useRef, useState } from 'react';

import type { ClubPickerContext } from '@/components/clubs/ClubRiderPicker';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import type { ClubPerson } from '@/lib/clubs/clubPeople';
import { tellLeftOut } from '@/lib/clubs/tellLeftOut';
import { attachRideGroup } from '@/lib/recording/bindRide';
import { renewGroup, type RecordingGroup } from '@/lib/recording/groups';
import { rideError } from '@/lib/recording/rideError';
import { inviteToRide, pendingRideInvitations } from '@/lib/recording/rideInvitations';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { whileRide } from './whileRide';

const idsIn = (group: RecordingGroup | null) =>
  [...(group?.members ?? []), ...(group?.invitations ?? [])].map(({ id }) => id);

const EMPTY = {
  people: [] as readonly ClubPerson[],
  busy: false,
  error: '',
  /** Whom the last invitation went to. */
  sent: [] as readonly ClubPerson[],
  context: { tab: 'friends', clubId: '' } as ClubPickerContext,
};

/** Whom a rider picks for the ride, and the sending. */
export function useRideInvite(visible: boolean, group: RecordingGroup | null) {
  const identity = useSocialAuthIdentity() ?? null;
  const rideId = useSessionStore((ride) => ride.sessionId);
  const [state, setState] = useState(EMPTY);
  const change = (changes: Partial<typeof EMPTY>) =>
    setState((before) => ({ ...before, ...changes }));
  /** Grows with every choice: a restored one never takes the place of a newer one. */
  const generation = useRef(0);

  const run = `${identity}:${rideId}`;
  const [lastRun, setLastRun] = useState(run);
  if (run !== lastRun) {
    setLastRun(run);
    setState(EMPTY);
  }

  const excludedIds = idsIn(group);
  const selection = state.people.filter(({ id }) => !excludedIds.includes(id));

  useEffect(() => {
    if (!visible || !identity || !rideId) return undefined;
    generation.current += 1;
    const started = generation.current;
    let isShown = true;
    pendingRideInvitations(identity, rideId).then(
      (draft) => {
        if (draft && isShown && generation.current === started) change({ people: draft.people });
      },
      () => undefined,
    );
    return () => void (isShown = false);
  }, [visible, identity, rideId]);

  const send = async () => {
    if (state.busy || !rideId || !identity || selection.length === 0) return;
    const isSameRide = whileRide(identity, rideId);
    const isCurrent = () => isSameRide() && useSessionStore.getState().isRecording;
    const assertCurrent = () => {
      if (!isCurrent()) throw new Error('session_changed');
    };
    change({ busy: true, error: '', sent: [] });
    try {
      const answer = await inviteToRide(rideId, group?.id ?? null, selection);
      assertCurrent();
      if (group) renewGroup(answer);
      else await attachRideGroup(answer);
      assertCurrent();
      generation.current += 1;
      const called = idsIn(answer);
      const leftOut = selection.map(({ id }) => id).filter((id) => !called.includes(id));
      change({ busy: false, people: [], sent: selection.filter(({ id }) => called.includes(id)) });
      tellLeftOut(selection, leftOut);
    } catch (error) {
      if (isCurrent()) change({ busy: false, error: rideError(error) });
    }
  };

  return {
    ...state,
    selection,
    excludedIds,
    select(people: readonly ClubPerson[]) {
      generation.current += 1;
      change(people.length > 0 ? { people, sent: [] } : { people });
    },
    clearError: () => change({ error: '' }),
    browse: (context: ClubPickerContext) => change({ context }),
    send,
  };
}
