import { useSocialAuthIdentity, type AccountIdentity } from '@/lib/account/identity';
import { useAuthStore } from '@/lib/signIn/authStore';

/** Who looks at an event: null for a visitor, undefined until the account's profile is there. */
export function useViewer(): AccountIdentity {
  const identity = useSocialAuthIdentity();
  const profileId = useAuthStore((state) => state.profile?.id);
  return identity && identity !== profileId ? undefined : identity;
}
