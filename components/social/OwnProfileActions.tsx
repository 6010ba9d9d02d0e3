import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { SPACE } from '@/components/ui/tokens';

/** Riders see their own page as others do; what they may change leads from here. */
export function OwnProfileActions() {
  const router = useRouter();
  return (
    <View style={sheet.actions}>
      <Button
        title="Редактировать профиль"
        icon="edit"
        kind="secondary"
        onPress={() => router.push('/profile/edit')}
      />
      <Button
        title="Приватность активности"
        icon="lock"
        kind="secondary"
        onPress={() => router.push('/settings/activity-privacy')}
      />
    </View>
  );
}

const sheet = StyleSheet.create({ actions: { gap: SPACE.m } });
