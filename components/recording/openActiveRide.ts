import { router } from 'expo-router';

/** Shows the running ride; a second press doesn't open it twice. */
export function openActiveRide(): void {
  router.navigate('/recording/active');
}
