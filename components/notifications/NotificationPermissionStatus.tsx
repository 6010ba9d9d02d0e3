import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { COLORS } from '@/lib/config/palette';
import { notificationPermissionAllowed } from '@/lib/notifications/phoneNotifications';
import { registerPushToken } from '@/lib/notifications/pushRegistration';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { openAppSettings } from '@/lib/platform/links';
import { getNotificationPermission } from '@/lib/platform/notifications';

type PermissionState = 'loading' | 'allowed' | 'denied' | 'undetermined' | 'error';

const LINES: Readonly<Partial<Record<PermissionState, string>>> = {
  denied: 'Уведомления выключены в настройках телефона',
  undetermined: 'Разрешите уведомления на телефоне',
  error: 'Не удалось проверить разрешение телефона',
};

async function readPermission(): Promise<PermissionState> {
  try {
    const permission = await getNotificationPermission();
    if (notificationPermissionAllowed(permission)) return 'allowed';
    return permission.canAskAgain ? 'undetermined' : 'denied';
  } catch {
    return 'error';
  }
}

/** What the phone allows: read now, at each return to the app, and when asked to. */
function usePermission(owner: string) {
  const [state, setState] = useState<PermissionState>('loading');
  const [reads, setReads] = useState(0);
  useEffect(() => {
    const isAccount = whileAccount(owner);
    let isLatest = true;
    void readPermission().then((read) => {
      if (isLatest && isAccount()) setState(read);
    });
    return () => {
      isLatest = false;
    };
  }, [owner, reads]);
  const refresh = () => setReads((count) => count + 1);
  useEffect(
    () =>
      subscribeAppActivity((activity) => {
        if (activity === 'active') setReads((count) => count + 1);
      }),
    [],
  );
  return { state, refresh };
}

interface NotificationPermissionStatusProps {
  owner: string;
  /** Whether the rider wants pushes at all. */
  enabled?: boolean;
}

/** Helps the rider to allow notifications on the phone. Nothing shows once they are. */
export function NotificationPermissionStatus({
  owner,
  enabled = true,
}: NotificationPermissionStatusProps) {
  const { state, refresh } = usePermission(owner);
  const [error, setError] = useState<string | null>(null);
  const { busy: connecting, run } = useOneAtATime();
  const line = LINES[state];
  if (!enabled || !line) return null;

  const connect = async () => {
    const isCurrent = whileAccount(owner);
    setError(null);
    let problem: string | null = null;
    try {
      const token = await registerPushToken(owner);
      if (!token) {
        problem = 'Не удалось подключить уведомления. Проверьте разрешение и подключение к сети.';
      }
    } catch {
      problem = 'Не удалось подключить уведомления. Попробуйте ещё раз.';
    }
    if (!isCurrent()) return;
    setError(problem);
    refresh();
  };
  const openSettings = () => {
    openAppSettings().catch(() => setError('Откройте настройки VELQ на телефоне вручную.'));
  };

  return (
    <View style={sheet.panel}>
      <View style={sheet.line}>
        <Icon name={state === 'error' ? 'alert' : 'muted'} size={20} color={COLORS.warning} />
        <Text style={sheet.text}>{line}</Text>
      </View>
      {state === 'denied' ? (
        <Button title="Настройки телефона" kind="secondary" onPress={openSettings} />
      ) : state === 'undetermined' ? (
        <Button
          title={connecting ? 'Подключаем…' : 'Разрешить уведомления'}
          busy={connecting}
          onPress={() => void run(connect)}
        />
      ) : (
        <Button title="Проверить снова" kind="secondary" onPress={refresh} />
      )}
      <ErrorText text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  panel: {
    gap: SPACE.m,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.background,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  text: { ...TYPE.body, flex: 1 },
});
