import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { openGpsSettings } from './gpsAlerts';

interface RideWarningsProps {
  texts: readonly string[];
  /** Whether the phone's settings can help. */
  offerSettings: boolean;
  /** Lies on the map; otherwise it takes little room in a narrow panel. */
  floating?: boolean;
}

export function RideWarnings({ texts, offerSettings, floating = false }: RideWarningsProps) {
  if (texts.length === 0) return null;
  const block = (
    <View accessibilityLiveRegion="polite" style={sheet.block}>
      {texts.map((text) => (
        <View key={text} style={sheet.line}>
          {floating ? <Icon name="alert" size={20} color={COLORS.warning} /> : null}
          <Text style={sheet.text}>{text}</Text>
        </View>
      ))}
      {offerSettings ? (
        <Tap onPress={openGpsSettings} style={sheet.link}>
          <Text style={sheet.linkText}>Настройки геопозиции</Text>
        </Tap>
      ) : null}
    </View>
  );
  return floating ? <ScrollView style={sheet.floating}>{block}</ScrollView> : block;
}

const sheet = StyleSheet.create({
  block: { gap: SPACE.xs },
  floating: {
    flexGrow: 0,
    flexShrink: 1,
    marginHorizontal: SPACE.m,
    marginBottom: SPACE.s,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: '#1C1C20F5',
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  text: { ...TYPE.caption, flex: 1, fontWeight: '600', color: COLORS.warning },
  link: { minHeight: TARGET.least, justifyContent: 'center' },
  linkText: { ...TYPE.strong, textDecorationLine: 'underline' },
});
