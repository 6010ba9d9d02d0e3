/*
 * A gate in front of the classifieds screens. It renders its children only when the signed-in
 * identity and the loaded profile are the same account, and hands them that id as the owner.
 * Otherwise it shows a header with either a way to log in or a spinner.
 */
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { Button } from '@/components/ui/Button';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { useAccountState } from '@/lib/account/accountState';
import { useSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';

interface ListingScreenProps {
  title: string;
  /** One of the app's tabs, which has nothing to go back to. */
  tab?: boolean;
  children: (owner: string) => ReactNode;
}

/** Shows a screen of the board to the account whose profile is loaded, and begins anew for another. */
export function ListingScreen({ title, tab = false, children }: ListingScreenProps) {
  const router = useRouter();
  const identity = useSocialAuthIdentity();
  const epoch = useSocialAuthEpoch();
  const profileId = useAccountState((state) => state.profile?.id);
  // During a change of account the profile may still be the previous one. Comparing the ids keeps
  // the children from running for one account with the profile of another.
  if (identity && identity === profileId) {
    // The epoch is the key, so a new one remounts the children and drops the state they held.
    return (
      <View key={epoch} style={sheet.screen}>
        {children(identity)}
      </View>
    );
  }
  return (
    <View style={sheet.screen}>
      <AppHeader title={title} showBack={!tab} showProfile={tab} showActions={false} />
      <View style={sheet.content}>
        {identity === null ? (
          <>
            <Text style={TYPE.body}>Войдите, чтобы открыть объявления.</Text>
            <Button title="Войти" onPress={() => router.push('/(auth)/login')} />
          </>
        ) : (
          <ActivityIndicator color={COLORS.accent} accessibilityLabel="Восстанавливаем аккаунт" />
        )}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, gap: SPACE.l, paddingVertical: SPACE.xl },
});
