import { StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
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
    <Tap
      accessibilityLabel={text}
      accessibilityState={{ selected: isActive }}
      aria-pressed={isActive}
      onPress={onPress}
      style={[sheet.button, isActive && sheet.active]}
    >
      <Icon name="riders" size={20} color={mapCategoryColors.search} />
      <Text maxFontSizeMultiplier={1.4} numberOfLines={2} style={[TYPE.strong, sheet.text]}>
        {text}
      </Text>
    </Tap>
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
  text: { flexShrink: 1 },
});
