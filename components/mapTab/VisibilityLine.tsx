import { StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useSpokenValue } from '@/components/ui/useSpokenValue';
import { COLORS } from '@/lib/config/palette';

import { useVisibility } from './useVisibility';

/** Says on the map who sees the rider there, and leads to the choice. */
export function VisibilityLine({ onPress }: { onPress: () => void }) {
  const { text, isShown } = useVisibility();
  const spoken = useSpokenValue(text);
  return (
    <Tap
      accessibilityLabel="Изменить видимость моей позиции"
      {...spoken.props}
      onPress={onPress}
      style={[sheet.line, isShown && sheet.shown]}
    >
      <Icon name="shield" size={20} color={isShown ? COLORS.success : COLORS.textSecondary} />
      <Text maxFontSizeMultiplier={1.4} numberOfLines={1} style={sheet.text}>
        {text}
      </Text>
      {spoken.text}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  line: {
    ...MAP_CONTROL_STYLE,
    width: 'auto',
    height: 'auto',
    minHeight: TARGET.least,
    maxWidth: '100%',
    alignSelf: 'flex-start',
    flexDirection: 'row',
    gap: SPACE.s,
    paddingHorizontal: SPACE.m,
  },
  shown: { borderColor: COLORS.success, backgroundColor: '#23372A' },
  text: { ...TYPE.caption, flexShrink: 1, fontWeight: '600', color: COLORS.text },
});
