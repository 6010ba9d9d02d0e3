import { router } from 'expo-router';

export function openActiveRide(): void {
  router.push('/recording/active');
}
