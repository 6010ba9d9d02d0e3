/*
 * Opens the profile tab from a header, through the shared `HeaderButton`.
 */
import { useRouter } from 'expo-router';

import { HeaderButton } from './HeaderButton';

export function ProfileButton() {
  const router = useRouter();
  return (
    <HeaderButton label="Мой профиль" icon="rider" onPress={() => router.push('/(tabs)/profile')} />
  );
}
