/*
 * Lists the facts of a place as rows of label and value in one rounded panel, and renders nothing
 * when there are none. The labels are also the React keys, so two facts of one place must not
 * share a label.
 */
import { StyleSheet, Text, View } from 'react-native';

import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Place } from '@/lib/places/place';
import { placeFacts } from '@/lib/places/placeFacts';

export function PlaceFacts({ place }: { place: Place }) {
  const facts = placeFacts(place);
  if (facts.length === 0) return null;
  return (
    <View style={sheet.panel}>
      {facts.map(({ label, value }) => (
        <View key={label} style={sheet.row}>
          <Text style={TYPE.caption}>{label}</Text>
          <Text selectable style={TYPE.title}>
            {value}
          </Text>
        </View>
      ))}
    </View>
  );
}

/**
 * `overflow: 'hidden'` cuts the square corners of the first and last row to the rounding of the
 * panel.
 */
const sheet = StyleSheet.create({
  // The gap lets the darker ground show as a line between two rows.
  panel: { gap: 1, borderRadius: RADIUS.card, overflow: 'hidden' },
  row: {
    gap: 2,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    backgroundColor: COLORS.surface,
  },
});
