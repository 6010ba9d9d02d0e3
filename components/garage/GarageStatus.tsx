import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useGarageStore } from '@/lib/garage/garageStore';
import { after } from '@/lib/platform/clock';

const SENDING_MS = 2_000;

/** Usually all is sent within a moment: a card that came and went would move what is below it. */
function useIsWaiting(pending: number): boolean {
  const [isLate, setLate] = useState(false);
  const hasPending = pending > 0;
  useEffect(() => {
    if (!hasPending) return;
    const cancel = after(SENDING_MS, () => setLate(true));
    return () => {
      cancel();
      setLate(false);
    };
  }, [hasPending]);
  return hasPending && isLate;
}

/** What stands between the garage on this phone and the one on the server; nothing while all is well. */
export function GarageStatus() {
  const { error, pending, syncError, notificationError, refresh } = useGarageStore();
  const isWaiting = useIsWaiting(pending);
  if (!error && !isWaiting && !syncError && !notificationError) return null;
  return (
    <Card>
      <View accessibilityLiveRegion="polite" style={sheet.texts}>
        {error ? (
          <View style={sheet.line}>
            <Icon name="alert" size={20} color={COLORS.danger} />
            <Text style={[sheet.text, sheet.error]}>{error}</Text>
          </View>
        ) : null}
        {isWaiting ? (
          <View style={sheet.line}>
            <Icon name="uploading" size={20} color={COLORS.textSecondary} />
            <Text style={sheet.text}>Сохранено на телефоне · ожидают отправки: {pending}</Text>
          </View>
        ) : null}
        {syncError ? <Text style={TYPE.caption}>{syncError}</Text> : null}
        {notificationError ? <Text style={TYPE.caption}>{notificationError}</Text> : null}
      </View>
      <Button
        title="Повторить загрузку"
        icon="refresh"
        kind="secondary"
        onPress={() => void refresh()}
      />
    </Card>
  );
}

const sheet = StyleSheet.create({
  texts: { gap: SPACE.s },
  line: { flexDirection: 'row', gap: SPACE.s },
  text: { ...TYPE.body, flex: 1 },
  error: { color: COLORS.danger },
});
