import { router, type Href } from 'expo-router';

import { getSocialAuthIdentity } from '@/lib/account/identity';
import { rideReturnPath } from '@/lib/recording/rideReturn';

/** Back to where the rider was before the ride screen; the recording goes on. */
export function leaveActiveRide(): void {
  router.dismissTo((rideReturnPath(getSocialAuthIdentity()) ?? '/(tabs)/events') as Href);
}
