/*
 * Hosts the passport for the signed-in account, or a request to sign in when there is no identity.
 * The screen keeps the open state of the details sheet, because both its header button and
 * Passport can open it. Passport is keyed by the epoch, so a new epoch throws away its picked
 * place, tab and filters and starts afresh.
 */
import { useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { SCREEN_EDGE, TYPE } from '@/components/ui/tokens';
import { useSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';

import { Passport } from './Passport';

/** The rider's exploration passport. */
export function ExplorationScreen() {
  const { placeId } = useLocalSearchParams<{ placeId?: string }>();
  const identity = useSocialAuthIdentity();
  const epoch = useSocialAuthEpoch();
  /** The sheet belongs to the account that has opened it. */
  const [detailsEpoch, setDetailsEpoch] = useState<number | null>(null);
  // Stores the epoch instead of a plain flag, so an open sheet needs no reset when the epoch moves
  // on: opened at 4, it compares 4 === 4 and shows, and at epoch 5 the same comparison is false.
  const setDetailsOpen = (open: boolean) => setDetailsEpoch(open ? epoch : null);
  return (
    <View style={sheet.screen}>
      <AppHeader
        title="Мои исследования"
        showBack
        showActions={false}
        rightAction={
          identity
            ? {
                label: 'Настройки исследования',
                icon: 'settings',
                onPress: () => setDetailsOpen(true),
              }
            : undefined
        }
      />
      {identity ? (
        <Passport
          key={epoch}
          initialPlace={placeId}
          detailsOpen={detailsEpoch === epoch}
          onDetails={setDetailsOpen}
        />
      ) : (
        <Text style={sheet.signedOut}>Войдите в аккаунт, чтобы открыть свою карту.</Text>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  signedOut: { ...TYPE.body, padding: SCREEN_EDGE, textAlign: 'center' },
});
