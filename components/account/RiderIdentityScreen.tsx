/*
 * Opens the name form only when the loaded profile belongs to the signed-in identity; with no
 * profile, or one left from another account, the restoring notice shows instead.
 */
import { useAuthStore } from '@/lib/signIn/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';

import { IdentityForm } from './IdentityForm';
import { RestoringAccount } from './RestoringAccount';

export function RiderIdentityScreen() {
  const profile = useAuthStore((state) => state.profile);
  const identity = useSocialAuthIdentity();
  if (!profile || profile.id !== identity) return <RestoringAccount />;
  // Another account starts with a fresh form.
  return <IdentityForm key={profile.id} profile={profile} />;
}
