import { StyleSheet, Text, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useWindowSize } from '@/lib/platform/windowSize';

interface MetricProps {
  label: string;
  /** A figure, a blank and its unit, or the figure alone. */
  value: string;
}

/** A running figure of the ride, to be read at a glance: as large as three of them have room for. */
export function Metric({ label, value }: MetricProps) {
  const { width } = useWindowSize();
  const [figure, unit] = value.split(' ');
  return (
    <View accessible accessibilityLabel={`${label}: ${value}`} style={sheet.cell}>
      <FitText
        maxFontSizeMultiplier={1}
        minimumFontScale={0.8}
        style={[sheet.value, { fontSize: Math.min(32, width / 13) }]}
      >
        {figure}
        {unit ? (
          <Text maxFontSizeMultiplier={1} style={sheet.unit}>
            {` ${unit}`}
          </Text>
        ) : null}
      </FitText>
      <FitText maxFontSizeMultiplier={1.3} style={sheet.label}>
        {label}
      </FitText>
    </View>
  );
}

const sheet = StyleSheet.create({
  cell: { flex: 1, alignItems: 'center' },
  value: {
    maxWidth: '100%',
    ...TABULAR,
    lineHeight: 38,
    fontWeight: '700',
    color: COLORS.text,
  },
  unit: { ...TYPE.strong },
  label: { ...TYPE.caption, maxWidth: '100%' },
});
