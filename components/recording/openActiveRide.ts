import { router } from 'expo-router';

import { useSessionStore } from '@/lib/stores/sessionStore';

/** Shows the running ride, if there still is one; a second press doesn't open it twice. */
export function openActiveRide(): void {
  if (useSessionStore.getState().isRecording) router.navigate('/recording/active');
}
