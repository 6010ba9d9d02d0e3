/*
 * Draws menu rows, grouped in a rounded panel. The whole row is one control, with an optional
 * icon, the title over its detail, a count and something at the end that tells what a press does.
 * The pressed state is handed to the content, which fades while the ground of the row stays
 * opaque.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { CountBadge } from './CountBadge';
import { Icon, type IconName } from './Icon';
import { Tap } from './Tap';
import { OPACITY, RADIUS, SPACE, TYPE } from './tokens';

interface ListRowProps {
  title: string;
  /**
   * A second line under the title, which also serves as the accessibility hint.
   */
  detail?: string;
  icon?: IconName;
  /**
   * `danger` colours the title only; the icon and the detail keep their own colours.
   */
  tone?: 'plain' | 'danger';
  /** How much waits behind it. */
  count?: number;
  /**
   * Left out, it is the title alone, so a row with a count can name the number here.
   */
  accessibilityLabel?: string;
  /** Off for rows that act at once instead of opening a screen. */
  opens?: boolean;
  /** In place of the arrow. */
  link?: string;
  onPress: () => void;
  disabled?: boolean;
}

/** Rows that belong together. */
export function ListPanel({ children }: { children: ReactNode }) {
  // The panel clips its rows, so the first and the last get round corners without a style of their
  // own.
  return <View style={sheet.panel}>{children}</View>;
}

/** One row of a `ListPanel`. */
export function ListRow({
  title,
  detail,
  icon,
  tone = 'plain',
  count = 0,
  accessibilityLabel = title,
  opens = true,
  link,
  onPress,
  disabled = false,
}: ListRowProps) {
  const color = tone === 'danger' ? COLORS.danger : COLORS.text;
  // At the end `link` wins over the arrow, and with `opens` off and no link the place stays empty.
  // Of the two opacities the disabled one comes last and wins.
  return (
    <Tap
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={detail}
      disabled={disabled}
      onPress={onPress}
      style={() => sheet.row}
    >
      {({ pressed }) => (
        <View
          style={[
            sheet.content,
            pressed && { opacity: OPACITY.pressed },
            disabled && { opacity: OPACITY.disabled },
          ]}
        >
          {icon ? <Icon name={icon} color={COLORS.textSecondary} /> : null}
          <View style={sheet.texts}>
            <Text style={[TYPE.title, sheet.title, { color }]}>{title}</Text>
            {detail ? <Text style={TYPE.caption}>{detail}</Text> : null}
          </View>
          <CountBadge count={count} />
          {link ? (
            <Text style={sheet.link}>{link}</Text>
          ) : opens ? (
            <Icon name="chevron" size={20} color={COLORS.textSecondary} />
          ) : null}
        </View>
      )}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  // The gap lets the darker ground show as a line between two rows.
  panel: { gap: 1, borderRadius: RADIUS.card, overflow: 'hidden' },
  row: { backgroundColor: COLORS.surface },
  content: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontWeight: '400' },
  link: { ...TYPE.strong, color: COLORS.accent },
});
