import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { OrientationButton } from '@/components/header/OrientationButton';
import { Icon, type IconName } from '@/components/ui/Icon';
import { OPACITY } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface RecordingMapControlsProps {
  side: 'left' | 'right';
  compact: boolean;
  /** Distances of the column from the map's edges. */
  top: number;
  bottom: number;
  edge: number;
  isMenuOpen: boolean;
  onMenu: () => void;
  /** Without a group there is nobody else to show. */
  onOverview?: () => void;
  isFollowing: boolean;
  onLocate: () => void;
}

/** The column of buttons beside the ride, near the thumb: below on the right, above on the left. */
export function RecordingMapControls({
  side,
  compact,
  top,
  bottom,
  edge,
  isMenuOpen,
  onMenu,
  onOverview,
  isFollowing,
  onLocate,
}: RecordingMapControlsProps) {
  return (
    <View
      pointerEvents="box-none"
      style={[
        sheet.column,
        { top, bottom, [side]: edge, justifyContent: side === 'right' ? 'flex-end' : 'flex-start' },
      ]}
    >
      <ScrollView
        showsVerticalScrollIndicator={false}
        style={sheet.fitting}
        contentContainerStyle={{ gap: compact ? 4 : 8 }}
      >
        <Control icon="layers" label="Настройки карты" selected={isMenuOpen} onPress={onMenu} />
        {onOverview ? (
          <Control
            icon="map"
            label="Все участники и SOS на карте"
            word="Все"
            onPress={onOverview}
          />
        ) : null}
        <Control icon="locate" label="К моей позиции" selected={isFollowing} onPress={onLocate} />
        <OrientationButton style={MAP_CONTROL_STYLE} />
      </ScrollView>
    </View>
  );
}

interface ControlProps {
  icon: IconName;
  label: string;
  word?: string;
  selected?: boolean;
  onPress: () => void;
}

function Control({ icon, label, word, selected, onPress }: ControlProps) {
  const color = selected ? COLORS.accent : COLORS.text;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityState={{ selected }}
      aria-pressed={selected}
      onPress={onPress}
      style={({ pressed }) => [
        MAP_CONTROL_STYLE,
        selected && sheet.selected,
        pressed && sheet.pressed,
      ]}
    >
      <Icon name={icon} size={word ? 20 : 24} color={color} />
      {word ? (
        <Text maxFontSizeMultiplier={1.2} style={sheet.word}>
          {word}
        </Text>
      ) : null}
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  column: { position: 'absolute', width: MAP_CONTROL_STYLE.width },
  fitting: { flexGrow: 0, flexShrink: 1 },
  selected: { borderColor: COLORS.accent },
  pressed: { opacity: OPACITY.pressed },
  word: { fontSize: 11, lineHeight: 13, fontWeight: '600', color: COLORS.text },
});
