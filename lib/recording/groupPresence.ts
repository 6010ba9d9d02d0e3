import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { refreshGroup, updateGroupPresence } from './groupCommand';
import { ownMember, useRecordingGroup, type GroupActivity, type RecordingGroup } from './groups';
import { retryPendingGroupHide } from './groupSharing';
import { bindingMatches, useRideBinding } from './rideBinding';

const INTERVAL_MS = 5000;

/** Whether the loaded ride is ridden with this group. */
function isRideOfGroup(accountId: string | null, group: RecordingGroup): boolean {
  const { sessionId, ownerId, recordingContext } = useSessionStore.getState();
  const { binding, hydrated } = useRideBinding.getState();
  if (bindingMatches(binding, accountId, sessionId, group.id)) return true;
  // Until the binding is known, what the ride was started for tells.
  if (hydrated || !accountId || ownerId !== accountId) return false;
  const { kind } = recordingContext;
  if (kind === 'event') return recordingContext.id === group.eventId;
  return kind === 'quick_group' && recordingContext.id === group.id;
}

function activityIn(accountId: string | null, group: RecordingGroup): GroupActivity {
  const { isRecording, isPaused } = useSessionStore.getState();
  if (!isRideOfGroup(accountId, group)) return 'ready';
  if (!isRecording) return 'finished';
  return isPaused ? 'paused' : 'recording';
}

const isRiding = (activity: GroupActivity | null | undefined) =>
  activity === 'recording' || activity === 'paused';

/** Lets the ride's group know what this rider does, for as long as the app is in front. */
export function startGroupPresence(accountId: string | null): () => void {
  let isRunning = false;
  /** What the group has heard last from this phone. */
  let told = '';

  /** A phone without a ride leaves the word to another one of the same rider that has one. */
  const tell = async (groupId: string, activity: GroupActivity) => {
    const news = `${groupId}:${activity}`;
    const isNews = isRiding(activity) || news !== told;
    await (isNews ? updateGroupPresence(groupId, activity) : refreshGroup(groupId));
    const known = ownMember()?.activity;
    told = (isNews ? known === activity : isRiding(known)) ? news : '';
  };

  const report = async () => {
    if (isRunning || getAppActivity() !== 'active') return;
    const { group } = useRecordingGroup.getState();
    const activity = group && activityIn(accountId, group);
    isRunning = true;
    try {
      await retryPendingGroupHide();
      if (group && activity) await tell(group.id, activity);
    } catch {
      // The group shows its own trouble, and the next report follows soon.
    }
    isRunning = false;
  };

  void report();
  const stops = [
    useSessionStore.subscribe((ride, before) => {
      if (ride.isRecording !== before.isRecording || ride.isPaused !== before.isPaused) {
        void report();
      }
    }),
    useRecordingGroup.subscribe(({ group }, before) => {
      if (group?.id !== before.group?.id) void report();
    }),
    useRideBinding.subscribe(({ binding }, before) => {
      if (binding?.groupId !== before.binding?.groupId) void report();
    }),
    subscribeAppActivity(() => void report()),
    every(INTERVAL_MS, () => void report()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
