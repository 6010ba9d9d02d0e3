import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface MapNoticeProps {
  text: string;
  /** Little height is left: the text scrolls. */
  compact: boolean;
  onRetry: () => void;
  style?: StyleProp<ViewStyle>;
}

/** What could not be loaded, and the way to try again. */
export function MapNotice({ text, compact, onRetry, style }: MapNoticeProps) {
  const words = (
    <Text accessibilityLiveRegion="polite" style={[TYPE.body, sheet.text]}>
      {text}
    </Text>
  );
  return (
    <View style={[sheet.box, style]}>
      <Icon name="alert" size={20} color={COLORS.warning} />
      {compact ? <ScrollView style={sheet.scroll}>{words}</ScrollView> : words}
      <Tap
        accessibilityLabel="Повторить загрузку объектов карты"
        onPress={onRetry}
        style={sheet.retry}
      >
        {compact ? (
          <Icon name="refresh" />
        ) : (
          <Text maxFontSizeMultiplier={1.6} style={sheet.retryText}>
            Повторить
          </Text>
        )}
      </Tap>
    </View>
  );
}

const sheet = StyleSheet.create({
  box: {
    ...MAP_CONTROL_STYLE,
    width: 'auto',
    height: 'auto',
    minHeight: 52,
    flexDirection: 'row',
    gap: SPACE.s,
    paddingLeft: SPACE.m,
    paddingVertical: SPACE.xs,
    borderColor: COLORS.warning,
  },
  text: { flex: 1 },
  retry: {
    minWidth: TARGET.least,
    minHeight: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: SPACE.m,
  },
  retryText: { ...TYPE.strong, color: COLORS.accent },
  scroll: { flex: 1, maxHeight: 90 },
});
