/*
 * Hands the screen's content an account id only once the signed-in identity and the loaded profile
 * agree on it. Until then the header still shows its title and a short text stands in for the
 * content. An `undefined` identity reads as still being restored, while `null` means nobody is
 * signed in and is the one case that brings the login button.
 */
import { Stack, useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { ScrollView, Text } from 'react-native';

import { useAuthStore } from '@/lib/signIn/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';

import { styles } from './accountStyles';
import { Action } from './Action';

interface AccountGateProps {
  title: string;
  headerShown?: boolean;
  /** What signing in is good for here. */
  invitation?: string;
  /**
   * A function, not ready elements, so nothing of the content is created before there is an id to
   * give it.
   */
  children: (accountId: string) => ReactNode;
}

/** Renders a screen only for the account whose profile is loaded. */
export function AccountGate({
  title,
  headerShown = true,
  invitation = 'Войдите в аккаунт, чтобы общаться с райдерами.',
  children,
}: AccountGateProps) {
  const router = useRouter();
  const identity = useSocialAuthIdentity();
  const profileId = useAuthStore((state) => state.profile?.id);
  return (
    <>
      <Stack.Screen options={{ headerShown, title }} />
      {identity && identity === profileId ? (
        children(identity)
      ) : (
        <ScrollView style={styles.screen} contentContainerStyle={styles.content}>
          <Text style={styles.text}>
            {identity === undefined ? 'Восстанавливаем аккаунт…' : invitation}
          </Text>
          {identity === null ? (
            <Action title="Войти" onPress={() => router.push('/(auth)/login')} />
          ) : null}
        </ScrollView>
      )}
    </>
  );
}
