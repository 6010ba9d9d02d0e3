import { Stack } from 'expo-router';
import { ScrollView, Text } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useSocialAuthIdentity } from '@/lib/account/identity';

import { NotificationSettings } from './NotificationSettings';

/** What the rider wants to hear of. */
export function SocialSettings() {
  const identity = useSocialAuthIdentity();
  const pageEnd = usePageEnd();
  return (
    <ScrollView style={styles.screen} contentContainerStyle={[styles.content, pageEnd]}>
      <Stack.Screen options={{ title: 'Что получать' }} />
      {identity ? (
        <NotificationSettings key={identity} owner={identity} />
      ) : (
        <Text style={styles.detail}>
          {identity === undefined
            ? 'Загружаем настройки…'
            : 'Войдите в аккаунт, чтобы открыть настройки.'}
        </Text>
      )}
    </ScrollView>
  );
}
