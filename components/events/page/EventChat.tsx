import { router } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { OPACITY, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';

interface EventChatProps {
  eventId: string;
  userId: string;
  readOnly: boolean;
  members: readonly unknown[];
}

/** The way into the chat of an event's company. */
export function EventChat({ eventId, userId, readOnly, members }: EventChatProps) {
  if (useSocialAuthIdentity() !== userId) return null;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Открыть чат мероприятия"
      onPress={() => router.push(`/messages/event/${eventId}`)}
      style={({ pressed }) => [sheet.card, pressed && { opacity: OPACITY.pressed }]}
    >
      <View style={sheet.badge}>
        <Icon name="messages" color={COLORS.accent} />
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.title}>Чат выезда</Text>
        <Text style={TYPE.caption}>
          {readOnly ? 'Переписка завершённого выезда' : `${members.length} участников`}
        </Text>
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  card: {
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.m,
    paddingRight: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  badge: {
    width: 48,
    height: 48,
    borderRadius: 24,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  texts: { flex: 1, gap: 2 },
});
