import { useLocalSearchParams, useRouter } from 'expo-router';
import { useEffect } from 'react';

import { replaceWithTab } from '@/components/header/tabVisit';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useParticipantsPanel } from '@/lib/recording/participantsPanel';
import { useRecordingSelection } from '@/lib/recording/recordingSelection';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** The way from outside to the participants: they show on the ride screen that comes next. */
export function GroupScreen() {
  const router = useRouter();
  const { eventId } = useLocalSearchParams<{ eventId?: string }>();
  const identity = useSocialAuthIdentity();
  useEffect(() => {
    // A push can start the app, which then has yet to learn whose it is.
    if (!identity) return;
    const { isRecording } = useSessionStore.getState();
    if (eventId && !isRecording) {
      useRecordingSelection
        .getState()
        .select({ kind: 'event', id: eventId, title: 'Выезд', date: null });
    }
    useParticipantsPanel.getState().open(eventId);
    if (isRecording) router.dismissTo('/recording/active');
    else replaceWithTab('/(tabs)/go');
  }, [eventId, identity, router]);
  return null;
}
