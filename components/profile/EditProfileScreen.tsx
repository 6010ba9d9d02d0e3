import { View } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { EmptyState } from '@/components/ui/StateMessage';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useAuthStore } from '@/lib/signIn/authStore';

import { ProfileEditorForm } from './ProfileEditorForm';
import { ProfileEditorSkeleton } from './ProfileEditorSkeleton';

/** Where riders say who they are. Another account gets an editor of its own. */
export function EditProfileScreen() {
  const identity = useSocialAuthIdentity();
  const profileId = useAuthStore((state) => state.profile?.id);
  return (
    <View style={styles.screen}>
      {identity && identity === profileId ? (
        <ProfileEditorForm key={identity} owner={identity} />
      ) : identity === undefined ? (
        <ProfileEditorSkeleton />
      ) : (
        <EmptyState icon="rider" title="Войдите в аккаунт, чтобы редактировать профиль" />
      )}
    </View>
  );
}
