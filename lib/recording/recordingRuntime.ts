/*
 * Runs what accompanies a ride of one account: the native notification, group presence, the search
 * for an open call for help, the position in a pause and the closing of the participants. The
 * parts work independently and hand back stop functions, which the returned function calls in the
 * order of starting.
 */
import { PERSONAL } from '@/lib/db/recordingContext';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { updateNativeRecording } from '@/lib/tracking/nativeStatus';

import { startGroupPresence } from './groupPresence';
import { startOwnCallSearch } from './ownCall';
import { useParticipantsPanel } from './participantsPanel';
import { startPausedPosition } from './pausedPosition';
import { useRecordingSelection } from './recordingSelection';
import { useShownTime } from './shownTime';

const STATUS_SEC = 5;

/** Keeps the notification of the recording in step with the account's ride. */
function startNativeStatus(accountId: string | null): () => void {
  let shown = '';
  const show = () => {
    const { isRecording, ownerId, sessionId, isPaused, distance } = useSessionStore.getState();
    const { seconds: elapsed } = useShownTime.getState();
    const ride = isRecording && ownerId === accountId ? sessionId : null;
    // Time counts only in steps of 5 s: 5 to 9 s give the same key. Distance is left out, so it
    // never causes an update but travels with the next one.
    const status = [ride !== null, sessionId, isPaused, Math.floor(elapsed / STATUS_SEC)].join(':');
    if (status === shown) return;
    shown = status;
    void updateNativeRecording(ride, isPaused, elapsed, distance);
  };
  show();
  const unsubscribe = useSessionStore.subscribe(show);
  return () => {
    // Must come before the clearing, or a later change of the session could bring the notification
    // back.
    unsubscribe();
    void updateNativeRecording(null, false, 0, 0);
  };
}

/** What goes on around a ride of this account, on whichever screen the rider is. */
export function startRecordingRuntime(accountId: string | null): () => void {
  // A context chosen earlier must not decide what this account's next ride is for.
  useRecordingSelection.getState().select(PERSONAL);
  const stops = [
    startNativeStatus(accountId),
    startGroupPresence(accountId),
    startOwnCallSearch(accountId),
    startPausedPosition(),
    useSessionStore.subscribe((ride, before) => {
      if (before.isRecording && !ride.isRecording) useParticipantsPanel.getState().close();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
