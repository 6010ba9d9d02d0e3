/*
 * Placeholder cards in the rough shape of a listing card, a square picture beside three lines,
 * shown while listings load. The count is three for a whole list, and a caller can ask for fewer,
 * as for a next page.
 */
import { StyleSheet, View } from 'react-native';

import { Skeleton } from '@/components/ui/Skeleton';
import { RADIUS, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** Cards that are still loading. */
export function ListingSkeletons({ count = 3 }: { count?: number }) {
  // The group is one accessible element, so a screen reader meets a single progress label instead
  // of a row of empty boxes.
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel="Загружаем объявления"
      style={sheet.cards}
    >
      {Array.from({ length: count }, (_, card) => (
        <View key={card} style={sheet.card}>
          <Skeleton width={116} height={116} radius={RADIUS.small} />
          <View style={sheet.lines}>
            <Skeleton width="52%" height={20} />
            <Skeleton width="90%" height={16} />
            <Skeleton width="36%" height={14} />
          </View>
        </View>
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  cards: { gap: SPACE.m },
  card: {
    flexDirection: 'row',
    gap: SPACE.m,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  lines: { flex: 1, gap: SPACE.m, paddingTop: SPACE.xs },
});
