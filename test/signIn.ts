import { useAuthStore } from '@/lib/signIn/authStore';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';

import type { TestRider } from './backend';

/** Makes the app work for this rider, or for nobody, without the screens of a sign-in. */
export async function signIn(rider: TestRider | null): Promise<void> {
  if (rider) await supabase.auth.setSession(rider.session);
  else await supabase.auth.signOut({ scope: 'local' });
  useAuthStore.setState({ userId: rider?.id ?? null, phoneVerified: rider !== null });
  setSocialAuthIdentity(rider?.id ?? null);
}
