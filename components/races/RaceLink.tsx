import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface RaceLinkProps {
  title: string;
  /** Says where it leads when the title doesn't. */
  label?: string;
  icon?: IconName;
  /** False where the title ends in one itself. */
  arrow?: boolean;
  onPress: () => void;
}

/** One line that leads out of the app. */
export function RaceLink({ title, label = title, icon, arrow = true, onPress }: RaceLinkProps) {
  return (
    <Tap accessibilityRole="link" accessibilityLabel={label} onPress={onPress} style={sheet.link}>
      {icon ? <Icon name={icon} size={18} color={COLORS.accent} /> : null}
      <Text style={sheet.linkText}>{title}</Text>
      {arrow ? <Icon name="outward" size={16} color={COLORS.accent} /> : null}
    </Tap>
  );
}

interface RaceLinkCardProps {
  icon: IconName;
  title: string;
  detail?: string | null;
  /** What a press does, in words. */
  action?: string;
  label: string;
  /** Without it the card can only be read. */
  onPress?: () => void;
}

/** The same as a card, with room for more words. */
export function RaceLinkCard({ icon, title, detail, action, label, onPress }: RaceLinkCardProps) {
  const content: ReactNode = (
    <>
      <View style={sheet.tile}>
        <Icon name={icon} size={20} color={COLORS.text} />
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.strong}>{title}</Text>
        {detail ? <Text style={TYPE.caption}>{detail}</Text> : null}
        {action ? <Text style={sheet.action}>{action}</Text> : null}
      </View>
      {onPress ? <Icon name="outward" size={18} color={COLORS.accent} /> : null}
    </>
  );
  if (!onPress) return <View style={sheet.card}>{content}</View>;
  return (
    <Tap accessibilityRole="link" accessibilityLabel={label} onPress={onPress} style={sheet.card}>
      {content}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  link: {
    minHeight: TARGET.least,
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
  },
  linkText: { ...TYPE.strong, color: COLORS.accent, flexShrink: 1 },
  card: {
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.m,
    paddingRight: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  tile: {
    width: 44,
    height: 44,
    borderRadius: RADIUS.small,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  texts: { flex: 1, gap: 2 },
  action: { ...TYPE.caption, fontWeight: '600', color: COLORS.accent },
});
