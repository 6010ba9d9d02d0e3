import { Pressable, StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Icon } from '@/components/ui/Icon';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { mapCategoryColors } from '@/lib/map/mapItems';

interface RideSearchButtonProps {
  /** Null while the rider doesn't look for company. */
  endsAt: string | null;
  onPress: () => void;
}

function searchText(endsAt: string | null): string {
  if (endsAt === null) return 'Найти компанию';
  const end = new Date(endsAt);
  if (Number.isNaN(end.getTime())) return 'Ищу компанию';
  const time = end.toLocaleTimeString('ru-RU', { hour: '2-digit', minute: '2-digit' });
  return `Ищу компанию · до ${time}`;
}

/** To the rider's own search for company. */
export function RideSearchButton({ endsAt, onPress }: RideSearchButtonProps) {
  const isActive = endsAt !== null;
  const text = searchText(endsAt);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={text}
      accessibilityState={{ selected: isActive }}
      aria-pressed={isActive}
      onPress={onPress}
      style={({ pressed }) => [sheet.button, isActive && sheet.active, pressed && sheet.pressed]}
    >
      <Icon name="riders" size={20} color={mapCategoryColors.search} />
      <Text numberOfLines={2} style={[TYPE.strong, sheet.text]}>
        {text}
      </Text>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  button: {
    ...MAP_CONTROL_STYLE,
    width: 'auto',
    height: 'auto',
    minHeight: 48,
    alignSelf: 'flex-start',
    flexDirection: 'row',
    gap: SPACE.s,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.s,
  },
  active: { borderColor: mapCategoryColors.search, backgroundColor: '#23372A' },
  pressed: { opacity: OPACITY.pressed },
  text: { flexShrink: 1 },
});
