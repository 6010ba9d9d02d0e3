import { StyleSheet } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { OrientationButton } from '@/components/header/OrientationButton';
import { MapButton } from '@/components/map/MapButton';
import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { MapLayoutView } from '@/components/map/MapLayoutView';
import { COLORS } from '@/lib/config/palette';

import { useVisibility } from './useVisibility';

/** How far the map may be turned before the way back to north is offered. */
const NORTH_DEGREES = 4;

export function isTurned(heading: number): boolean {
  const fromNorth = ((((heading + 180) % 360) + 360) % 360) - 180;
  return Math.abs(fromNorth) > NORTH_DEGREES;
}

interface MapToolsProps {
  heading: number;
  locating: boolean;
  onStyles: () => void;
  /** Left out where the line below the map says who sees the rider. */
  onVisibility?: () => void;
  onNorth: () => void;
  onLocate: () => void;
  style: StyleProp<ViewStyle>;
}

/** The column of buttons beside the map. */
export function MapTools({
  heading,
  locating,
  onStyles,
  onVisibility,
  onNorth,
  onLocate,
  style,
}: MapToolsProps) {
  const { text, isShown } = useVisibility();
  return (
    <MapLayoutView style={[sheet.column, style]}>
      <MapButton icon="layers" label="Открыть вид карты" onPress={onStyles} />
      {onVisibility ? (
        <MapButton
          icon="shield"
          label="Кто видит мою позицию"
          value={text}
          color={isShown ? COLORS.success : undefined}
          onPress={onVisibility}
        />
      ) : null}
      {isTurned(heading) ? (
        <MapButton
          icon="north"
          label="Повернуть карту на север"
          turn={-heading}
          color={COLORS.accent}
          onPress={onNorth}
        />
      ) : null}
      <MapButton
        icon="locate"
        label="Показать мою позицию"
        busy={locating}
        onPress={onLocate}
        style={sheet.large}
      />
      <OrientationButton style={MAP_CONTROL_STYLE} />
    </MapLayoutView>
  );
}

const sheet = StyleSheet.create({
  column: { position: 'absolute', alignItems: 'center' },
  large: { width: 52, height: 52 },
});
