/*
 * Publishes the phone's position to the rider's group while the recording is paused and sharing is
 * on for that group. Changes in the session and group stores both run the same check, which
 * starts, swaps or ends the one watch. Starting a watch is asynchronous, so each has its own
 * stopped flag, and late permissions, fixes and failures are dropped.
 */
import { requestForegroundPermission, watchPosition, type Fix } from '@/lib/platform/location';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { locationObjectToTrackPoint } from '@/lib/tracking/fix';

import { useRecordingGroup } from './groups';
import { publishGroupPoint } from './groupSharing';
import { isSharingLocally } from './sharingMarker';

const INTERVAL_MS = 5000;
const WORST_ACCURACY_M = 100;

const tell = (error: string) => useRecordingGroup.setState({ error });

/** Sends the group where this rider is, until the returned function is called. */
function sharePosition(groupId: string): () => void {
  let isStopped = false;
  let stopWatch = () => {};

  const share = ({ accuracy, ...fix }: Fix) => {
    // The publish call takes no group id, so a fix that arrives after another group became current
    // has to be dropped here.
    if (isStopped || useRecordingGroup.getState().group?.id !== groupId) return;
    if (accuracy === null || accuracy > WORST_ACCURACY_M) return;
    void publishGroupPoint(locationObjectToTrackPoint({ ...fix, accuracy }));
  };

  const start = async () => {
    const { granted } = await requestForegroundPermission();
    if (isStopped) return;
    if (!granted) {
      tell('Разрешите геопозицию, чтобы участники видели вас на карте');
      return;
    }
    const stop = await watchPosition(
      { accuracy: 'high', timeIntervalMs: INTERVAL_MS, distanceIntervalM: 0 },
      share,
    );
    // The stop may have come while the watch was still being set up, when stopWatch did nothing
    // yet. Without this the watch would run on with nobody able to end it.
    if (isStopped) stop();
    else stopWatch = stop;
  };
  start().catch(() => {
    if (!isStopped) tell('Не удалось включить геопозицию для участников');
  });

  return () => {
    isStopped = true;
    stopWatch();
  };
}

/** The group whose members still follow this rider, although the recording rests. */
function groupInPause(): string | null {
  const { isRecording, isPaused } = useSessionStore.getState();
  const groupId = useRecordingGroup.getState().group?.id;
  return groupId && isRecording && isPaused && isSharingLocally(groupId) ? groupId : null;
}

/** A paused ride takes no points, so its rider would vanish from the group's map. */
export function startPausedPosition(): () => void {
  let sharedWith: string | null = null;
  let stopSharing = () => {};
  const look = () => {
    const groupId = groupInPause();
    // The stores also report changes that don't matter here; without this return each of them
    // would restart the watch.
    if (groupId === sharedWith) return;
    stopSharing();
    sharedWith = groupId;
    stopSharing = groupId ? sharePosition(groupId) : () => {};
  };
  look();
  const stops = [useSessionStore.subscribe(look), useRecordingGroup.subscribe(look)];
  return () => {
    // Unsubscribing first keeps a store change from starting another watch after the last one has
    // ended.
    for (const stop of stops) stop();
    stopSharing();
  };
}
