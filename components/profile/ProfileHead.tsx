/*
 * Shows the rider's photo, name, city and start number in one row, with a button at its end that
 * opens the settings. It reads everything from the profile it is given and keeps no state, so
 * missing values are replaced right here while rendering.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { StartNumber } from '@/components/account/StartNumber';
import { Avatar } from '@/components/ui/Avatar';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Profile } from '@/lib/signIn/authStore';

export function ProfileHead({ profile }: { profile: Profile }) {
  // Needed only for the settings button.
  const router = useRouter();
  const { avatar_url: photo, city, start_number: startNumber } = profile;
  // An empty name falls back too, since || also replaces '' while ?? would keep it. The same holds
  // for the city below; the start number uses ??, which turns just null and undefined into ''.
  const name = profile.name || 'Райдер';
  return (
    <View style={sheet.head}>
      <Avatar uri={photo} name={name} size={72} initials={1} accessibilityLabel="Ваше фото" />
      <View style={sheet.texts}>
        <Text accessibilityRole="header" style={TYPE.section}>
          {name}
        </Text>
        <View style={sheet.line}>
          <Text style={sheet.city}>{city || 'Город не указан'}</Text>
          <StartNumber value={startNumber ?? ''} compact />
        </View>
      </View>
      <Tap
        accessibilityLabel="Настройки"
        onPress={() => router.push('/settings')}
        style={sheet.settings}
      >
        <Icon name="settings" />
      </Tap>
    </View>
  );
}

/**
 * The texts take the width left between photo and button, and their second line wraps when city
 * and number don't fit side by side. The button stays at the top of the row, however tall the
 * texts grow.
 */
const sheet = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACE.l },
  texts: { flex: 1, gap: SPACE.xs },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.m },
  city: { ...TYPE.body, color: COLORS.textSecondary },
  settings: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'flex-start',
    borderRadius: TARGET.least / 2,
    backgroundColor: COLORS.surface,
  },
});
