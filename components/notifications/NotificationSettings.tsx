import { StyleSheet, Text, View } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { Skeleton } from '@/components/ui/Skeleton';
import { SwitchRow } from '@/components/ui/SwitchRow';
import { RADIUS } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { NotificationPermissionStatus } from './NotificationPermissionStatus';
import { NotificationZone } from './NotificationZone';
import { NotificationZoneSync } from './NotificationZoneSync';
import { useNotificationSettings } from './useNotificationSettings';

export function NotificationSettings({ owner }: { owner: string }) {
  const { preferences, error, notice, saving, reload, change } = useNotificationSettings(owner);
  const locked = saving || error !== null;
  return (
    <>
      {error ? (
        <Card>
          <ErrorText text={error} urgent />
          <Button title="Загрузить настройки заново" kind="secondary" onPress={reload} />
        </Card>
      ) : null}
      {preferences ? (
        <Card>
          <SwitchRow
            title="Push-уведомления"
            detail="Приглашения, сообщения и изменения ваших событий."
            value={preferences.push_enabled}
            disabled={locked}
            onChange={(push_enabled) => change({ push_enabled })}
          />
          {preferences.push_enabled ? null : (
            <Text style={styles.detail}>
              Уведомления на телефоне отключены. Сообщения и история остаются в приложении.
            </Text>
          )}
          <NotificationPermissionStatus owner={owner} enabled={preferences.push_enabled} />
          <View style={sheet.line} />
          <SwitchRow
            title="Новые выезды и гонки"
            detail="В выбранной зоне. Гонки — к выходным."
            value={preferences.events_enabled}
            disabled={locked || !preferences.push_enabled}
            onChange={(events_enabled) => change({ events_enabled })}
          />
          {preferences.push_enabled && preferences.events_enabled ? (
            <NotificationZone
              owner={owner}
              disciplines={preferences.disciplines}
              disabled={locked}
              onChange={(disciplines) => change({ disciplines })}
            />
          ) : null}
          {saving ? (
            <Text accessibilityLiveRegion="polite" style={styles.detail}>
              Сохраняем…
            </Text>
          ) : null}
          {notice ? (
            <Text accessibilityLiveRegion="polite" style={styles.text}>
              {notice}
            </Text>
          ) : null}
        </Card>
      ) : error ? null : (
        <View
          accessible
          accessibilityRole="progressbar"
          accessibilityLabel="Загрузка настроек"
          accessibilityState={{ busy: true }}
        >
          <Skeleton height={232} radius={RADIUS.card} />
        </View>
      )}
      <NotificationZoneSync owner={owner} />
    </>
  );
}

const sheet = StyleSheet.create({
  line: { height: StyleSheet.hairlineWidth, backgroundColor: COLORS.border },
});
