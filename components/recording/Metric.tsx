import { StyleSheet, Text, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface MetricProps {
  label: string;
  /** A figure, a blank and its unit, or the figure alone. */
  value: string;
}

/** A running figure of the ride, to be read at a glance: always as large as there is room for. */
export function Metric({ label, value }: MetricProps) {
  const [figure, unit] = value.split(' ');
  return (
    <View accessible accessibilityLabel={`${label}: ${value}`} style={sheet.cell}>
      <View style={sheet.line}>
        <FitText maxFontSizeMultiplier={1} minimumFontScale={0.8} style={sheet.value}>
          {figure}
        </FitText>
        {unit ? <Text style={sheet.unit}>{unit}</Text> : null}
      </View>
      <FitText style={sheet.label}>{label}</FitText>
    </View>
  );
}

const sheet = StyleSheet.create({
  cell: { flex: 1, alignItems: 'center' },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 4, maxWidth: '100%' },
  value: {
    flexShrink: 1,
    ...TABULAR,
    fontSize: 32,
    lineHeight: 38,
    fontWeight: '700',
    color: COLORS.text,
  },
  unit: { ...TYPE.strong },
  label: { ...TYPE.caption, maxWidth: '100%' },
});
