import { Platform, StyleSheet, Text, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

const SIZE = 34;

/** Half as large, also after the figure had to shrink; the phone shrinks both by itself. */
const UNIT_SIZE = Platform.OS === 'web' ? ('0.5em' as unknown as number) : SIZE / 2;

/** "12,4 км" as "12,4" and " км". */
function partsOf(value: string): string[] {
  return value.match(/[\d,—]+|[^\d,—]+/g) ?? [];
}

/** One figure of a ride above its label; its units step back behind the digits. */
export function StatItem({ label, value }: { label: string; value: string }) {
  return (
    <View accessible accessibilityLabel={`${label}: ${value}`} style={sheet.item}>
      <FitText minimumFontScale={0.5} maxFontSizeMultiplier={1.3} style={sheet.value}>
        {partsOf(value).map((part, index) => (
          <Text key={index} style={!/[\d—]/.test(part) && sheet.unit}>
            {part}
          </Text>
        ))}
      </FitText>
      <Text style={TYPE.caption}>{label}</Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  item: { flex: 1, minWidth: 0 },
  value: { ...TABULAR, fontSize: SIZE, lineHeight: 42, fontWeight: '700', color: COLORS.text },
  unit: { fontSize: UNIT_SIZE, fontWeight: '600', color: COLORS.textSecondary },
});
