import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useGarageStore } from '@/lib/garage/garageStore';
import { REMINDERS_NOT_ALLOWED } from '@/lib/garage/reminders';
import { openAppSettings } from '@/lib/platform/links';

import { GarageButton } from './GarageButton';

/** What stands between the garage on this phone and the one on the server; nothing while all is well. */
export function GarageStatus() {
  const { error, pending, syncError, notificationError, refresh } = useGarageStore();
  if (!error && pending === 0 && !syncError && !notificationError) return null;
  return (
    <Card>
      <View accessibilityLiveRegion="polite" style={sheet.texts}>
        {error ? (
          <View style={sheet.line}>
            <Icon name="alert" size={20} color={COLORS.danger} />
            <Text style={[sheet.text, sheet.error]}>{error}</Text>
          </View>
        ) : null}
        {pending > 0 ? (
          <View style={sheet.line}>
            <Icon name="uploading" size={20} color={COLORS.textSecondary} />
            <Text style={sheet.text}>Сохранено на телефоне · ожидают отправки: {pending}</Text>
          </View>
        ) : null}
        {syncError ? <Text style={TYPE.caption}>{syncError}</Text> : null}
        {notificationError ? <Text style={TYPE.caption}>{notificationError}</Text> : null}
      </View>
      <GarageButton
        title="Повторить загрузку"
        icon="refresh"
        secondary
        onPress={() => void refresh()}
      />
      {notificationError === REMINDERS_NOT_ALLOWED ? (
        <GarageButton
          title="Открыть настройки"
          icon="settings"
          secondary
          onPress={() => void openAppSettings().catch(() => undefined)}
        />
      ) : null}
    </Card>
  );
}

const sheet = StyleSheet.create({
  texts: { gap: SPACE.s },
  line: { flexDirection: 'row', gap: SPACE.s },
  text: { ...TYPE.body, flex: 1 },
  error: { color: COLORS.danger },
});
