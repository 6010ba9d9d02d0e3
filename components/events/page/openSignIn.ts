import { router } from 'expo-router';

import { savePendingEventId } from '@/lib/events/pendingEvent';

/** The event opens again once the rider has signed in. */
export async function openSignIn(eventId: string): Promise<void> {
  await savePendingEventId(eventId);
  router.push('/(auth)/login');
}
