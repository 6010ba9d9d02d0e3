import { StyleSheet, Text, View, type StyleProp, type ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { TABULAR } from './tokens';

interface CountBadgeProps {
  /** Nothing is drawn for 0. */
  count: number;
  style?: StyleProp<ViewStyle>;
}

/** How much waits somewhere. Silent: the control around it says the number in its label. */
export function CountBadge({ count, style }: CountBadgeProps) {
  if (count <= 0) return null;
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={[sheet.badge, style]}>
      <Text allowFontScaling={false} style={sheet.text}>
        {count > 99 ? '99+' : count}
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  badge: {
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.accent,
  },
  text: { ...TABULAR, fontSize: 11, lineHeight: 14, fontWeight: '600', color: COLORS.text },
});
