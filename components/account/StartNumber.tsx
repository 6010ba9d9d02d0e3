/*
 * Draws a start number in one of two sizes: a full-width plate with a caption, a mark and a row of
 * stripes, or a small badge. Both branches share one validity test, one spoken label and one
 * helper that renders the digits, so a change to any of these shows in both. The style passed to
 * the helper carries what differs in the digits themselves.
 */
import { StyleSheet, Text, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { RADIUS, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface StartNumberProps {
  /** One to four digits without spaces; anything else draws nothing. */
  value: string;
  /** The small badge of rider cards. */
  compact?: boolean;
}

/** A rider's start number, drawn like the plate of a race motorcycle. */
export function StartNumber({ value, compact = false }: StartNumberProps) {
  // Tests the raw string, so "07" and "0000" pass with their zeros kept, while "", " 7" and
  // "12345" draw nothing. Nothing is trimmed here; a caller has to do that first.
  if (!/^[0-9]{1,4}$/.test(value)) return null;
  // Four digits need more width, so they get the smaller font: 80 instead of 106 on the plate, 18
  // instead of 21 in the badge.
  const long = value.length === 4;
  // Both outer views are `accessible` with this label, so a screen reader speaks one phrase
  // instead of stopping at the caption, the mark and the digits.
  const label = `Стартовый номер ${value}`;
  // Called as a plain function. Used as a component, it would be a new type on each render, and
  // React would mount the text afresh each time.
  const number = (fontSize: number, style: object) => (
    <FitText maxFontSizeMultiplier={1.25} style={[sheet.number, { fontSize }, style]}>
      {value}
    </FitText>
  );
  if (compact) {
    return (
      <View accessible accessibilityLabel={label} style={sheet.badge}>
        {number(long ? 18 : 21, sheet.badgeNumber)}
      </View>
    );
  }
  return (
    <View accessible accessibilityLabel={label} style={sheet.plate}>
      <View style={sheet.head}>
        <Text maxFontSizeMultiplier={1.25} style={sheet.caption}>
          СТАРТОВЫЙ НОМЕР
        </Text>
        <Text maxFontSizeMultiplier={1.25} style={sheet.mark}>
          VELQ
        </Text>
      </View>
      {number(long ? 80 : 106, sheet.plateNumber)}
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={sheet.stripes}>
        {[0, 1, 2, 3].map((stripe) => (
          <View key={stripe} style={sheet.stripe} />
        ))}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  number: { fontStyle: 'italic', fontWeight: '900', color: COLORS.text },
  plate: {
    width: '100%',
    paddingVertical: SPACE.l,
    paddingLeft: SPACE.xl,
    paddingRight: SPACE.l,
    borderRadius: RADIUS.card,
    borderLeftWidth: 6,
    borderLeftColor: COLORS.accent,
    backgroundColor: COLORS.surface,
  },
  head: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
  caption: { fontSize: 11, fontWeight: '600', letterSpacing: 1.6, color: COLORS.textSecondary },
  mark: { fontSize: 17, fontStyle: 'italic', fontWeight: '900', color: COLORS.text },
  // Italic digits lean out of their box.
  plateNumber: { textAlign: 'right', paddingRight: SPACE.s, letterSpacing: -2 },
  stripes: { flexDirection: 'row', justifyContent: 'flex-end', gap: SPACE.xs },
  stripe: {
    width: 18,
    height: 5,
    backgroundColor: COLORS.accent,
    transform: [{ skewX: '-24deg' }],
  },
  badge: {
    minWidth: 46,
    maxWidth: 80,
    paddingHorizontal: SPACE.s,
    paddingVertical: 2,
    borderRadius: 6,
    borderBottomWidth: 3,
    borderBottomColor: COLORS.accent,
    backgroundColor: COLORS.surfaceLight,
  },
  badgeNumber: { textAlign: 'center' },
});
