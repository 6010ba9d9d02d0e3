import { Pressable, StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Icon } from '@/components/ui/Icon';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { mapCategoryColors } from '@/lib/map/mapItems';
import { clockText } from '@/lib/time/clockText';

interface RideSearchButtonProps {
  /** Null while the rider doesn't look for company. */
  endsAt: string | null;
  onPress: () => void;
}

function searchText(endsAt: string | null): string {
  if (endsAt === null) return 'Найти компанию';
  if (Number.isNaN(Date.parse(endsAt))) return 'Ищу компанию';
  return `Ищу компанию · до ${clockText(endsAt)}`;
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
      <Text maxFontSizeMultiplier={1.4} numberOfLines={2} style={[TYPE.strong, sheet.text]}>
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
