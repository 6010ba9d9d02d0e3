/*
 * Chooses what the ride page shows: the ride, a spinner while it is being restored, a failure with
 * a retry, or an invitation to start one. The session store says whether a ride is loaded and
 * whose it is, and the recovery hook reports on bringing one back. The order of the checks
 * matters, since a loaded ride of the signed-in account goes before any state of recovery.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';

import { replaceWithTab } from '@/components/header/tabVisit';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/StateMessage';
import { SPACE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { ActiveRide } from './ActiveRide';
import { leaveActiveRide } from './leaveActiveRide';
import { useRideCommands } from './useRideCommands';
import { useRideRecovery } from './useRideRecovery';

/** The ride that the signed-in rider records, or what became of it. */
export function ActiveRideScreen() {
  const identity = useSocialAuthIdentity();
  const isRecording = useSessionStore((state) => state.isRecording);
  // Compared with the signed-in identity before anything of the ride is drawn.
  const ownerId = useSessionStore((state) => state.ownerId);
  const sessionId = useSessionStore((state) => state.sessionId);
  const recovery = useRideRecovery(identity, sessionId);
  const commands = useRideCommands(identity, sessionId);

  // A ride that has just been finished stays in view until its result takes the place.
  const isLoaded = isRecording || commands.finishing;
  // All three have to hold: a session id, a signed-in account, and that account being the owner. A
  // ride of somebody else passes none of the branches below either, because isRecording is still
  // true, and ends at the empty state.
  if (isLoaded && sessionId && identity && ownerId === identity) {
    return (
      <ActiveRide
        key={sessionId}
        sessionId={sessionId}
        accountId={identity}
        target={recovery.target}
        commands={commands}
      />
    );
  }
  if (!isRecording && recovery.phase === 'restoring') {
    return (
      <View style={sheet.screen}>
        <ActivityIndicator accessibilityLabel="Загрузка…" color={COLORS.accent} size="large" />
      </View>
    );
  }
  // Retrying goes back to the recovery hook; the second button leaves the page without waiting for
  // it.
  if (!isRecording && recovery.phase === 'failed') {
    return (
      <View style={sheet.screen}>
        <EmptyState
          icon="alert"
          title="Не удалось восстановить заезд"
          text={recovery.reason}
          action={{ title: 'Повторить', onPress: recovery.retry }}
        >
          <Button
            title="В приложение"
            kind="secondary"
            onPress={leaveActiveRide}
            style={sheet.second}
          />
        </EmptyState>
      </View>
    );
  }
  // Reached when nothing is loaded and recovery is neither running nor failed, or when the loaded
  // ride belongs to another account.
  return (
    <View style={sheet.screen}>
      <EmptyState
        icon="route"
        title="Активного заезда нет"
        action={{ title: 'К началу заезда', onPress: () => replaceWithTab('/(tabs)/go') }}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', backgroundColor: COLORS.background },
  second: { alignSelf: 'stretch', marginTop: SPACE.xs },
});
