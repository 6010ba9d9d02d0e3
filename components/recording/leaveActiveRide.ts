import { router, type Href } from 'expo-router';

import { endTabVisit } from '@/components/header/tabVisit';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { rideReturnPath } from '@/lib/recording/rideReturn';

/** Back to where the rider was before the ride screen; the recording goes on. */
export function leaveActiveRide(): void {
  // It may lead to the very page from which the rider came to the start of the ride.
  endTabVisit();
  router.dismissTo((rideReturnPath(getSocialAuthIdentity()) ?? '/(tabs)/events') as Href);
}
