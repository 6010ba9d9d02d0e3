import { StyleSheet, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

interface ProgressBarProps {
  label: string;
  /** From 0 to 1. */
  progress: number;
  /** The progress as it is read out, in whole per cent. */
  percent: number;
  /** The same in words, where per cent alone say too little: "3 из 10 городов". */
  spoken?: string;
  color: string;
  height?: number;
}

export function ProgressBar({
  label,
  progress,
  percent,
  spoken,
  color,
  height = 8,
}: ProgressBarProps) {
  const shape = { height, borderRadius: height / 2 };
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      aria-valuetext={spoken}
      style={[sheet.track, shape]}
    >
      <View style={[shape, { width: `${progress * 100}%`, backgroundColor: color }]} />
    </View>
  );
}

const sheet = StyleSheet.create({
  track: { overflow: 'hidden', backgroundColor: COLORS.border },
});
