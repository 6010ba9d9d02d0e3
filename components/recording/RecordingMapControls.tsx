import { ScrollView, StyleSheet, View } from 'react-native';

import { OrientationButton } from '@/components/header/OrientationButton';
import { MapButton } from '@/components/map/MapButton';
import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';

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
        <MapButton icon="layers" label="Настройки карты" selected={isMenuOpen} onPress={onMenu} />
        {onOverview ? (
          <MapButton
            icon="map"
            label="Все участники и SOS на карте"
            word="Все"
            onPress={onOverview}
          />
        ) : null}
        <MapButton icon="locate" label="К моей позиции" selected={isFollowing} onPress={onLocate} />
        <OrientationButton style={MAP_CONTROL_STYLE} />
      </ScrollView>
    </View>
  );
}

const sheet = StyleSheet.create({
  column: { position: 'absolute', width: MAP_CONTROL_STYLE.width },
  fitting: { flexGrow: 0, flexShrink: 1 },
});
