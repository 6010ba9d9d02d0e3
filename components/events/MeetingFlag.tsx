import { useEffect } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { RADIUS, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { startIconUpdates, useMapIcons } from '@/lib/map/mapIcons';

const ROWS = [0, 1, 2];
const COLUMNS = [0, 1, 2, 3];

/** Marks where riders gather. Its tip stands on the place: anchor it at its bottom centre. */
export function MeetingFlag({ label = 'Сбор' }: { label?: string }) {
  const picture = useMapIcons((state) => state.files.meeting);
  useEffect(startIconUpdates, []);
  return (
    <View accessible accessibilityLabel={label} style={sheet.marker}>
      <View style={sheet.badge}>
        {picture ? <Image source={picture} style={sheet.picture} /> : <CheckeredFlag />}
      </View>
      <View style={sheet.pill}>
        <Text maxFontSizeMultiplier={1.2} style={sheet.label}>
          {label}
        </Text>
      </View>
      <View style={sheet.tip} />
    </View>
  );
}

function CheckeredFlag() {
  return (
    <View style={sheet.flag}>
      <View style={sheet.pole} />
      <View style={sheet.cloth}>
        {ROWS.map((row) => (
          <View key={row} style={sheet.row}>
            {COLUMNS.map((column) => (
              <View
                key={column}
                style={[sheet.cell, (row + column) % 2 === 1 ? sheet.dark : sheet.white]}
              />
            ))}
          </View>
        ))}
      </View>
    </View>
  );
}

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
  },
  picture: { width: 44, height: 44, borderRadius: 12 },
  flag: { flexDirection: 'row' },
  pole: { width: 2, height: 30, borderRadius: 1, backgroundColor: COLORS.text },
  cloth: { transform: [{ rotate: '-8deg' }] },
  row: { flexDirection: 'row' },
  cell: { width: 6, height: 6 },
  dark: { backgroundColor: COLORS.background },
  white: { backgroundColor: COLORS.text },
  pill: {
    marginTop: 2,
    paddingHorizontal: 8,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.background,
  },
  label: { ...TYPE.caption, fontWeight: '700', color: COLORS.text },
  tip: {
    borderLeftWidth: 6,
    borderRightWidth: 6,
    borderTopWidth: 8,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
    borderTopColor: COLORS.background,
  },
});
