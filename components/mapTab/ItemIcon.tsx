import { StyleSheet, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import {
  mapCategoryColors,
  mapCategoryLabels,
  type MapCategory,
  type MapItem,
} from '@/lib/map/mapItems';

const ICONS: Record<MapCategory, IconName> = {
  race: 'flag',
  event: 'calendar',
  place: 'place',
  rider: 'riders',
  search: 'riders',
};

export function itemLabel({ category, categoryLabel }: MapItem): string {
  return categoryLabel ?? mapCategoryLabels[category];
}

export function ItemIcon({ item }: { item: MapItem }) {
  const color = item.color ?? mapCategoryColors[item.category];
  return (
    <View style={[sheet.tile, { backgroundColor: `${color}22` }]}>
      <Icon name={ICONS[item.category]} color={color} />
    </View>
  );
}

const sheet = StyleSheet.create({
  tile: {
    width: 44,
    height: 44,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
