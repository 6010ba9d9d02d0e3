/*
 * Draws a ride as a compact row with date, context and place, distance and duration, and a warning
 * while it waits for sync. It takes the same ride description and press handler as the full card,
 * so a list can swap one for the other. Speeds and motorcycle are left out.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { RideDescription } from '@/lib/history/rideDescription';

interface RideRowProps {
  ride: RideDescription;
  onPress: () => void;
}

/** One ride where there is room for a few of them only. */
export function RideRow({ ride, onPress }: RideRowProps) {
  const { date, context, place, distance, duration, isWaiting } = ride;
  // Spoken in place of the texts inside the row. The place is shown but not included here, and the
  // waiting sentence is added only when it applies.
  const label =
    `${date}. ${context}. ${distance}. ${duration}.` + (isWaiting ? ' Ожидает синхронизации.' : '');
  // The child is a function so that the pressed state can dim the content alone; the row behind it
  // keeps its solid background.
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityHint="Открыть результат поездки"
      onPress={onPress}
      style={sheet.row}
    >
      {({ pressed }) => (
        <View style={[sheet.content, pressed && sheet.pressed]}>
          <View style={sheet.texts}>
            <Text style={TYPE.strong}>{date}</Text>
            <Text numberOfLines={1} style={TYPE.caption}>
              {context} · {place}
            </Text>
            <Text style={TYPE.body}>
              {distance} · {duration}
            </Text>
            {isWaiting ? <Text style={sheet.waiting}>Ожидает синхронизации</Text> : null}
          </View>
          <Icon name="chevron" size={20} color={COLORS.textSecondary} />
        </View>
      )}
    </Tap>
  );
}

/**
 * Padding sits on the inner content, not on the row, so the surface colour reaches the edges.
 */
const sheet = StyleSheet.create({
  row: { backgroundColor: COLORS.surface },
  content: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, padding: SPACE.l },
  pressed: { opacity: OPACITY.pressed },
  texts: { flex: 1, gap: 2 },
  waiting: { ...TYPE.caption, color: COLORS.warning },
});
