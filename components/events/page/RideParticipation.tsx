import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { getSocialAuthEpoch } from '@/lib/account/identity';
import type { SocialEvent } from '@/lib/events/event';

import { openSignIn } from './openSignIn';
import { RideForAccount } from './RideForAccount';
import { RidePlace } from './RidePlace';
import { useViewer } from './useViewer';

interface RideParticipationProps {
  event: SocialEvent;
  /** Reads the event anew. */
  onRefresh: () => void;
}

/** Where an outing starts, who goes, and what this rider can do. */
export function RideParticipation({ event, onRefresh }: RideParticipationProps) {
  const viewer = useViewer();
  if (viewer === undefined) return <Text style={TYPE.caption}>Проверяем аккаунт…</Text>;
  if (viewer === null) return <RideForVisitor event={event} />;
  return (
    <RideForAccount
      key={`${event.id} ${viewer} ${getSocialAuthEpoch()}`}
      event={event}
      owner={viewer}
      onRefresh={onRefresh}
    />
  );
}

function RideForVisitor({ event }: { event: SocialEvent }) {
  const [failed, setFailed] = useState(false);
  return (
    <View style={sheet.block}>
      <RidePlace event={event} />
      <View style={sheet.entry}>
        <Text style={TYPE.caption}>
          Войдите, чтобы видеть участников и присоединиться к выезду.
        </Text>
        <Button
          title="Войти"
          onPress={() => void openSignIn(event.id).catch(() => setFailed(true))}
        />
        {failed ? <ErrorText text="Не удалось открыть вход. Попробуйте ещё раз." /> : null}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({ block: { gap: SPACE.xl }, entry: { gap: SPACE.m } });
