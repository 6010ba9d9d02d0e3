import { StyleSheet, Text, View } from 'react-native';

import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { PLACE_CATEGORIES, type PlaceCategory } from '@/lib/places/place';

interface PlaceCategoryBadgesProps {
  categories: readonly PlaceCategory[];
  compact?: boolean;
}

/** "Другие трассы" is a filter's name; a single place is simply a track. */
function badgeText(category: PlaceCategory, compact: boolean): string {
  const { label, shortLabel } = PLACE_CATEGORIES[category];
  return compact && category !== 'track_unspecified' ? shortLabel : label;
}

export function PlaceCategoryBadges({ categories, compact = false }: PlaceCategoryBadgesProps) {
  return (
    <View style={sheet.row}>
      {categories.map((category) => {
        const { color } = PLACE_CATEGORIES[category];
        return (
          <View key={category} style={[sheet.badge, { backgroundColor: `${color}18` }]}>
            <View style={[sheet.dot, { backgroundColor: color }]} />
            <Text style={[sheet.text, { color }]}>{badgeText(category, compact)}</Text>
          </View>
        );
      })}
    </View>
  );
}

const sheet = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.pill,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { ...TYPE.caption, fontWeight: '600' },
});
