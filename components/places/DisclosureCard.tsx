import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface DisclosureCardProps {
  title: string;
  subtitle: string;
  children: ReactNode;
}

/** What few riders need, closed at first. */
export function DisclosureCard({ title, subtitle, children }: DisclosureCardProps) {
  const [open, setOpen] = useState(false);
  return (
    <View style={sheet.panel}>
      <Tap
        accessibilityLabel={title}
        accessibilityHint={subtitle}
        accessibilityState={{ expanded: open }}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        style={sheet.head}
      >
        <View style={sheet.texts}>
          <Text style={TYPE.title}>{title}</Text>
          <Text style={TYPE.caption}>{subtitle}</Text>
        </View>
        <Icon name={open ? 'collapse' : 'expand'} color={COLORS.textSecondary} />
      </Tap>
      {open ? <View style={sheet.content}>{children}</View> : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  panel: { borderRadius: RADIUS.card, overflow: 'hidden', backgroundColor: COLORS.surface },
  head: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
  },
  texts: { flex: 1, gap: 2 },
  content: { gap: SPACE.m, paddingBottom: SPACE.l },
});
