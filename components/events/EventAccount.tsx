import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { useAuthStore } from '@/lib/signIn/authStore';

interface EventAccountProps {
  /** Of a header that is there until the children bring theirs. */
  title?: string;
  /** While it isn't known yet who is signed in. */
  waiting: string;
  children: (accountId: string) => ReactNode;
}

/** A form of events belongs to the account whose profile is loaded. */
export function EventAccount({ title, waiting, children }: EventAccountProps) {
  const identity = useSocialAuthIdentity();
  const profileId = useAuthStore((state) => state.profile?.id);
  if (identity && identity === profileId) return children(identity);
  return (
    <View style={sheet.screen}>
      {title ? <AppHeader title={title} showBack showActions={false} /> : null}
      <Text style={sheet.text}>
        {identity === undefined ? waiting : 'Войдите в аккаунт, чтобы создать или изменить выезд.'}
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  text: { ...TYPE.body, padding: SPACE.l },
});
