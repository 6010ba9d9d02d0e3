import { useEffect } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { startIconUpdates, useMapIcons } from '@/lib/map/mapIcons';

const ROWS = 3;
const COLUMNS = 4;

/** Where riders gather, on a map: a marker view that stands on the middle of its lower edge. */
export function MeetingFlag({ label = 'Сбор' }: { label?: string }) {
  const picture = useMapIcons((state) => state.files.meeting);
  useEffect(startIconUpdates, []);
  return (
    <View accessible accessibilityLabel={label} style={sheet.marker}>
      <View style={sheet.badge}>
        {picture ? <Image source={picture} style={sheet.picture} /> : <CheckeredFlag />}
      </View>
      <Text numberOfLines={1} style={sheet.label}>
        {label}
      </Text>
      <View style={sheet.tip} />
    </View>
  );
}

function CheckeredFlag() {
  return (
    <View style={sheet.flag}>
      <View style={sheet.pole} />
      <View style={sheet.cloth}>
        {Array.from({ length: ROWS * COLUMNS }, (_, index) => {
          const isDark = (Math.floor(index / COLUMNS) + (index % COLUMNS)) % 2 === 1;
          return <View key={index} style={[sheet.cell, isDark && sheet.dark]} />;
        })}
      </View>
    </View>
  );
}

const CELL = 7;

const sheet = StyleSheet.create({
  marker: { alignItems: 'center' },
  badge: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    borderWidth: 2,
    borderColor: COLORS.accent,
    backgroundColor: COLORS.surface,
    overflow: 'hidden',
  },
  picture: { width: 44, height: 44, borderRadius: RADIUS.card - 2 },
  flag: { flexDirection: 'row', transform: [{ rotate: '-8deg' }] },
  pole: { width: 2, height: 32, borderRadius: 1, backgroundColor: COLORS.text },
  cloth: { width: CELL * COLUMNS, flexDirection: 'row', flexWrap: 'wrap' },
  cell: { width: CELL, height: CELL, backgroundColor: COLORS.text },
  dark: { backgroundColor: COLORS.background },
  label: {
    ...TYPE.caption,
    marginTop: 2,
    paddingHorizontal: SPACE.s,
    borderRadius: RADIUS.pill,
    fontWeight: '600',
    color: COLORS.text,
    backgroundColor: COLORS.background,
    overflow: 'hidden',
  },
  tip: {
    width: 0,
    height: 0,
    borderLeftWidth: 6,
    borderRightWidth: 6,
    borderTopWidth: 8,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
    borderTopColor: COLORS.background,
  },
});
