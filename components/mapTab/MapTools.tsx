import type { ReactNode } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { MapLayoutView } from '@/components/map/MapLayoutView';
import { OrientationButton } from '@/components/header/OrientationButton';
import { Icon } from '@/components/ui/Icon';
import { OPACITY } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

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
  onNorth: () => void;
  onLocate: () => void;
  style: StyleProp<ViewStyle>;
}

/** The column of buttons beside the map. */
export function MapTools({ heading, locating, onStyles, onNorth, onLocate, style }: MapToolsProps) {
  return (
    <MapLayoutView style={[sheet.column, style]}>
      <Tool label="Открыть вид карты" onPress={onStyles}>
        <Icon name="layers" />
      </Tool>
      {isTurned(heading) ? (
        <Tool label="Повернуть карту на север" onPress={onNorth}>
          <View style={{ transform: [{ rotate: `${-heading}deg` }] }}>
            <Icon name="north" color={COLORS.accent} />
          </View>
        </Tool>
      ) : null}
      <Tool label="Показать мою позицию" busy={locating} onPress={onLocate} style={sheet.large}>
        {locating ? <ActivityIndicator color={COLORS.accent} /> : <Icon name="locate" />}
      </Tool>
      <OrientationButton style={MAP_CONTROL_STYLE} />
    </MapLayoutView>
  );
}

interface ToolProps {
  label: string;
  busy?: boolean;
  onPress: () => void;
  style?: ViewStyle;
  children: ReactNode;
}

function Tool({ label, busy = false, onPress, style, children }: ToolProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityState={{ busy, disabled: busy }}
      disabled={busy}
      onPress={onPress}
      style={({ pressed }) => [MAP_CONTROL_STYLE, style, pressed && { opacity: OPACITY.pressed }]}
    >
      {children}
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  column: { position: 'absolute', alignItems: 'center' },
  large: { width: 52, height: 52 },
});
