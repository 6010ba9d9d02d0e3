import { StyleSheet, Text } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { PLACE_CATEGORIES, type PlaceFilter } from '@/lib/places/place';
import { usePlaces } from '@/lib/places/placeCatalog';

/** Below an empty list: the catalog has no such places at all, so other words won't help. */
export function AbsentCategory({ category }: { category: PlaceFilter }) {
  const { places } = usePlaces();
  if (category === 'all' || !places) return null;
  if (places.some(({ categories }) => categories.includes(category))) return null;
  const { shortLabel } = PLACE_CATEGORIES[category];
  return <Text style={sheet.note}>{`Мест типа «${shortLabel}» в каталоге пока нет.`}</Text>;
}

const sheet = StyleSheet.create({
  note: { ...TYPE.body, color: COLORS.textSecondary, textAlign: 'center' },
});
