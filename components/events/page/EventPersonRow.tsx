/*
 * Draws one person of an event with avatar, name and a line of detail. Normally the whole row is
 * one button to the profile, with an optional status and a transport badge below. When
 * `onDetailPress` is given, the row splits into separate buttons, so the detail can unfold while
 * avatar and name still open the profile.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { TransportRow } from '@/lib/events/eventCompany';

import { EventTransportBadge } from './EventTransportBadge';

interface EventPersonRowProps {
  rider: { name: string; avatar_url?: string | null };
  detail: string;
  /**
   * Shown in the plain layout only, as is the transport badge.
   */
  status?: string;
  /** The status is certain. */
  confirmed?: boolean;
  onPress: () => void;
  transport?: TransportRow;
  /** Given, the detail unfolds something of its own. */
  onDetailPress?: () => void;
  /**
   * Sets the arrow after the detail and the expanded state read out by screen readers.
   */
  detailExpanded?: boolean;
}

const AVATAR = 44;
/**
 * Gives false when not pressed, which React Native ignores in a style.
 */
const faded = ({ pressed }: { pressed: boolean }) => pressed && { opacity: OPACITY.pressed };

/** One person of an event. */
export function EventPersonRow(props: EventPersonRowProps) {
  const { rider, detail, status, confirmed = false, onPress, transport } = props;
  // Shared by avatar and name in the split layout, as both lead to the same profile.
  const label = `Открыть профиль: ${rider.name}`;
  const avatar = <Avatar uri={rider.avatar_url} name={rider.name} size={AVATAR} />;
  const name = (
    <Text numberOfLines={2} style={TYPE.strong}>
      {rider.name}
    </Text>
  );
  const { onDetailPress, detailExpanded = false } = props;
  // The buttons sit side by side instead of inside one another, so a tap on the detail does not
  // also open the profile.
  if (onDetailPress) {
    return (
      <View style={sheet.row}>
        <Tap accessibilityLabel={label} onPress={onPress} style={faded}>
          {avatar}
        </Tap>
        <View style={sheet.texts}>
          <Tap accessibilityLabel={label} onPress={onPress} style={faded}>
            {name}
          </Tap>
          <Tap
            accessibilityLabel={`Перевозка: ${rider.name}`}
            accessibilityHint={detail}
            accessibilityState={{ expanded: detailExpanded }}
            aria-expanded={detailExpanded}
            hitSlop={SPACE.s}
            onPress={onDetailPress}
            style={faded}
          >
            <Text style={TYPE.caption}>{`${detail} ${detailExpanded ? '⌃' : '⌄'}`}</Text>
          </Tap>
        </View>
      </View>
    );
  }
  // The status joins the hint only if present: 'A' with 'B' reads as 'A, B', and 'A' alone gets no
  // trailing comma. The badge stays outside the button and is skipped for the 'skip' mode; its
  // `updated_at` key mounts it afresh after each saved change.
  return (
    <View style={sheet.block}>
      <Tap
        accessibilityLabel={label}
        accessibilityHint={[detail, status].filter(Boolean).join(', ')}
        onPress={onPress}
        style={({ pressed }) => [sheet.row, faded({ pressed })]}
      >
        {avatar}
        <View style={sheet.texts}>
          {name}
          <Text style={TYPE.caption}>{detail}</Text>
        </View>
        {status ? (
          <Text style={[sheet.status, confirmed && sheet.confirmed]}>
            {confirmed ? `✓ ${status}` : status}
          </Text>
        ) : null}
      </Tap>
      {transport && transport.mode !== 'skip' ? (
        <EventTransportBadge key={transport.updated_at} value={transport} name={rider.name} />
      ) : null}
    </View>
  );
}

/**
 * `texts` takes the width left over, so a long name wraps within its two lines instead of pushing
 * the status off the row.
 */
const sheet = StyleSheet.create({
  block: { gap: SPACE.xs },
  row: { flexGrow: 1, minHeight: 60, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1, gap: 2 },
  status: {
    ...TYPE.caption,
    paddingHorizontal: SPACE.s,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.pill,
    overflow: 'hidden',
    backgroundColor: COLORS.surfaceLight,
    color: COLORS.text,
  },
  confirmed: { backgroundColor: '#22C55E26', color: COLORS.success },
});
