/*
 * The controls that float over the map: a button that opens the list of layers and one that
 * switches the full screen. Only whether the list is open is state of this component; the chosen
 * layer and the full screen belong to the parent, which hears of each press through onChoose and
 * onFullScreen.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { EdgeInsets } from 'react-native-safe-area-context';

import { MapButton } from '@/components/map/MapButton';
import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MapStyleKey } from '@/lib/map/mapStyles';

/**
 * The list shows the layers in this order. The key doubles as the React key and as the value given
 * to onChoose, so it must be unique.
 */
const LAYERS: readonly { key: MapStyleKey; label: string; icon: IconName }[] = [
  { key: 'offroad', label: 'Рельеф', icon: 'mountain' },
  { key: 'hybrid', label: 'Спутник', icon: 'satellite' },
  { key: 'streets', label: 'Схема', icon: 'map' },
  { key: 'exploration', label: 'Мои исследования', icon: 'compass' },
];

interface TrackMapToolsProps {
  mapStyle: MapStyleKey;
  onChoose: (style: MapStyleKey) => void;
  isFullScreen: boolean;
  onFullScreen: () => void;
  /** What the system covers of the map. */
  insets: EdgeInsets;
}

/**
 * The insets are added to the margins, so the buttons keep their distance from whatever the system
 * covers. With insets of zero only the margins remain.
 */
export function TrackMapTools({
  mapStyle,
  onChoose,
  isFullScreen,
  onFullScreen,
  insets,
}: TrackMapToolsProps) {
  const [isListOpen, setListOpen] = useState(false);
  // With box-none the containers themselves let touches through, so the map can still be dragged
  // between the two buttons; only the buttons and the open list catch them.
  return (
    <View
      pointerEvents="box-none"
      style={[
        sheet.tools,
        { top: insets.top + SPACE.s, left: insets.left + SPACE.m, right: insets.right + SPACE.m },
      ]}
    >
      <View pointerEvents="box-none" style={sheet.row}>
        <MapButton
          icon="layers"
          label="Слои карты"
          expanded={isListOpen}
          onPress={() => setListOpen(!isListOpen)}
        />
        <MapButton
          icon={isFullScreen ? 'shrink' : 'enlarge'}
          label={isFullScreen ? 'Свернуть карту' : 'Карта во весь экран'}
          onPress={() => {
            // The list is closed first, so that it doesn't stay open over the map when its size
            // changes.
            setListOpen(false);
            onFullScreen();
          }}
        />
      </View>
      {isListOpen ? (
        <View accessibilityRole="radiogroup" style={sheet.list}>
          {LAYERS.map(({ key, label, icon }) => (
            <Layer
              key={key}
              icon={icon}
              label={label}
              checked={key === mapStyle}
              onPress={() => {
                // Closes the list even when the layer pressed is the current one; onChoose is
                // called in that case too.
                setListOpen(false);
                onChoose(key);
              }}
            />
          ))}
        </View>
      ) : null}
    </View>
  );
}

interface LayerProps {
  icon: IconName;
  label: string;
  checked: boolean;
  onPress: () => void;
}

/**
 * One row of the list, a radio button for the screen reader. It holds no state: checked comes from
 * comparing its key with mapStyle, so exactly one row is marked as long as mapStyle is among
 * LAYERS.
 */
function Layer({ icon, label, checked, onPress }: LayerProps) {
  return (
    <Tap
      accessibilityRole="radio"
      accessibilityLabel={`Слой: ${label}`}
      accessibilityState={{ checked }}
      aria-checked={checked}
      onPress={onPress}
      style={[sheet.layer, checked && sheet.checked]}
    >
      <Icon name={icon} size={20} color={checked ? COLORS.accent : COLORS.text} />
      <Text style={TYPE.strong}>{label}</Text>
    </Tap>
  );
}

/**
 * The list is aligned to the start, so it is only as wide as its longest row and sits under the
 * layers button. Its hidden overflow clips the background of a checked first or last row to the
 * rounded corners.
 */
const sheet = StyleSheet.create({
  tools: { position: 'absolute', gap: SPACE.xs },
  row: { flexDirection: 'row', justifyContent: 'space-between' },
  list: {
    alignSelf: 'flex-start',
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: COLORS.surface,
  },
  layer: {
    minHeight: TARGET.least,
    paddingHorizontal: SPACE.m,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
  },
  checked: { backgroundColor: COLORS.surfaceLight },
});
