/*
 * Draws a floating panel in which the rider picks a map style from a grid of tiles and can ask for
 * the meeting point, if there is one. The panel keeps no state: the checked tile follows from the
 * mapStyle prop, so the mark moves only once the parent passes the new style down. Choosing a
 * style does not close the panel here; onClose is called from the heading alone.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MeetingPoint } from '@/lib/events/meetingPoint';
import { MAP_STYLES, type MapStyleKey } from '@/lib/map/mapStyles';

import { PanelHeading } from './PanelHeading';

/**
 * The Record type makes the compiler ask for an icon as soon as a style key is added.
 */
const ICONS: Record<MapStyleKey, IconName> = {
  streets: 'map',
  satellite: 'satellite',
  hybrid: 'layers',
  '3d': 'cube',
  offroad: 'mountain',
  exploration: 'compass',
};

interface RecordingMapLayerMenuProps {
  mapStyle: MapStyleKey;
  onChoose: (style: MapStyleKey) => void;
  onClose: () => void;
  /**
   * Null leaves out the whole row, so onMeetingPoint cannot be called then.
   */
  meetingPoint: MeetingPoint | null;
  onMeetingPoint: () => void;
  /**
   * Applied after the panel's own style, so it wins. The panel is absolutely positioned but sets
   * no edges itself, which leaves its place to the caller.
   */
  style: StyleProp<ViewStyle>;
}

export function RecordingMapLayerMenu({
  mapStyle,
  onChoose,
  onClose,
  meetingPoint,
  onMeetingPoint,
  style,
}: RecordingMapLayerMenuProps) {
  return (
    <View style={[sheet.menu, style]}>
      <PanelHeading
        title="Вид карты"
        closeLabel="Закрыть выбор слоя карты"
        onClose={onClose}
        style={sheet.heading}
      />
      <ScrollView style={sheet.fitting} contentContainerStyle={sheet.content}>
        <View accessibilityRole="radiogroup" style={sheet.tiles}>
          {MAP_STYLES.map(({ key, label }) => (
            <Tile
              key={key}
              icon={ICONS[key]}
              label={label}
              word={key === 'exploration' ? 'Открытия' : label}
              checked={key === mapStyle}
              onPress={() => onChoose(key)}
            />
          ))}
        </View>
        {meetingPoint ? (
          <Tap
            accessibilityLabel={`Показать ${meetingPoint.label.toLowerCase()}`}
            onPress={onMeetingPoint}
            style={sheet.place}
          >
            <Icon name="flag" size={20} color={COLORS.accent} />
            <Text style={TYPE.strong}>{meetingPoint.label}</Text>
          </Tap>
        ) : null}
      </ScrollView>
    </View>
  );
}

interface TileProps {
  icon: IconName;
  label: string;
  /**
   * The visible text, cut to one line. It equals label except for exploration, which shows
   * "Открытия"; label is what a screen reader hears.
   */
  word: string;
  checked: boolean;
  onPress: () => void;
}

function Tile({ icon, label, word, checked, onPress }: TileProps) {
  return (
    <Tap
      accessibilityRole="radio"
      accessibilityLabel={`Вид карты: ${label}`}
      accessibilityState={{ checked }}
      aria-checked={checked}
      onPress={onPress}
      style={[sheet.tile, checked && sheet.checked]}
    >
      <Icon name={icon} color={checked ? COLORS.accent : COLORS.text} />
      <Text
        maxFontSizeMultiplier={1.2}
        numberOfLines={1}
        style={[sheet.word, checked && sheet.checkedWord]}
      >
        {word}
      </Text>
    </Tap>
  );
}

/**
 * A tile starts at 30% of the row and grows, so three share a row (90%) as long as both gaps fit
 * in the remaining 10%; a fourth would need 120% and wraps. Unchecked tiles have the 2-point
 * border too, in their own background colour, so checking one does not change its size. The scroll
 * view is as tall as its content and shrinks once the panel's height is limited.
 */
const sheet = StyleSheet.create({
  menu: {
    position: 'absolute',
    borderRadius: RADIUS.sheet,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  heading: { paddingLeft: SPACE.l },
  fitting: { flexGrow: 0, flexShrink: 1 },
  content: { gap: SPACE.s, paddingHorizontal: SPACE.m, paddingBottom: SPACE.m },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  tile: {
    flexBasis: '30%',
    flexGrow: 1,
    minHeight: 72,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.xs,
    borderRadius: RADIUS.card,
    borderWidth: 2,
    borderColor: COLORS.surfaceLight,
    backgroundColor: COLORS.surfaceLight,
  },
  checked: { borderColor: COLORS.accent, backgroundColor: COLORS.background },
  word: { fontSize: 13, lineHeight: 17, color: COLORS.text },
  checkedWord: { fontWeight: '700' },
  place: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
});
