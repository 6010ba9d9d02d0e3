import { StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { mapCategoryColors } from '@/lib/map/mapItems';
import { clockText } from '@/lib/time/clockText';

interface RideSearchButtonProps {
  /** Whether the rider looks for company, and until when. */
  active: boolean;
  endsAt: string | null;
  onPress: () => void;
}

function searchText(active: boolean, endsAt: string | null): string {
  if (!active) return 'Найти компанию';
  if (endsAt === null || Number.isNaN(Date.parse(endsAt))) return 'Ищу компанию';
  return `Ищу компанию · до ${clockText(endsAt)}`;
}

/** To the rider's own search for company. */
export function RideSearchButton({ active, endsAt, onPress }: RideSearchButtonProps) {
  const text = searchText(active, endsAt);
  return (
    <Tap
      accessibilityLabel={text}
      accessibilityState={{ selected: active }}
      aria-pressed={active}
      onPress={onPress}
      style={[sheet.button, active && sheet.active]}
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
