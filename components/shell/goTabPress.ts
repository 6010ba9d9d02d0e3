import { openActiveRide } from '@/components/recording/openActiveRide';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** While this rider's ride is loaded, the ride tab leads straight to it. */
export function onGoTabPress(event: { preventDefault(): void }): void {
  const identity = getSocialAuthIdentity();
  const { isRecording, ownerId } = useSessionStore.getState();
  if (!identity || !isRecording || ownerId !== identity) return;
  event.preventDefault();
  openActiveRide();
}
