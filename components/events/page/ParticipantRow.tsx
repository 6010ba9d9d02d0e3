/*
 * Lays out one participant with the role, the transport and a place for a menu. The row keeps no
 * state: the caller says whether the transport is unfolded and passes in the menu and whatever it
 * has opened. The button with the dots is a separate component, which the list of invited riders
 * uses as well.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, SPACE, TARGET } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { EventMemberRow, TransportRow } from '@/lib/events/eventCompany';
import { transportLine } from '@/lib/events/transportTexts';

import { EventPersonRow } from './EventPersonRow';
import { TransportDetails } from './EventTransportBadge';

interface ParticipantRowProps {
  person: EventMemberRow;
  isOwn: boolean;
  isAuthor: boolean;
  isPast: boolean;
  transport?: TransportRow;
  /** The details of the transport are in view. */
  isUnfolded: boolean;
  onUnfold: () => void;
  onOpen: () => void;
  /**
   * Offered inside the unfolded details only, so it needs a transport that is shown.
   */
  onEditTransport?: () => void;
  menu: ReactNode;
  /** What the menu has opened. */
  children: ReactNode;
}

/**
 * The author is checked first, so the organiser's own row names that role and not plain
 * participation. An empty text means there is nothing to say about the role.
 */
function roleOf({ isOwn, isAuthor, isPast }: ParticipantRowProps): string {
  if (isAuthor) return isOwn ? 'Вы · организатор' : 'Организатор';
  if (!isOwn) return '';
  return isPast ? 'Вы планировали поехать' : 'Вы участвуете';
}

export function ParticipantRow(props: ParticipantRowProps) {
  const { person, transport, isUnfolded, onUnfold, onOpen, onEditTransport, menu } = props;
  // From here on a transport of mode 'skip' counts as none: it gives no line, no press on the
  // detail and no details, even if isUnfolded is true.
  const shown = transport && transport.mode !== 'skip' ? transport : undefined;
  // A rider's own row with an offered seat gives two lines, the role and the transport. Another
  // rider without transport gives none, and the row falls back to saying that they take part.
  const lines = [roleOf(props), shown ? transportLine(shown) : ''].filter(Boolean);
  return (
    <View style={sheet.block}>
      <View style={sheet.row}>
        <View style={sheet.person}>
          <EventPersonRow
            rider={person}
            detail={lines.join('\n') || 'Участвует'}
            onPress={onOpen}
            onDetailPress={shown && onUnfold}
            detailExpanded={isUnfolded}
          />
        </View>
        {menu}
      </View>
      {shown && isUnfolded ? (
        <View style={sheet.details}>
          <TransportDetails value={shown} />
          {onEditTransport ? <Action title="Изменить перевозку" onPress={onEditTransport} /> : null}
        </View>
      ) : null}
      {props.children}
    </View>
  );
}

interface RowMenuProps {
  label: string;
  /**
   * Left out where there is no open state to report, as in the list of invited riders.
   */
  expanded?: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** What can be done about a person, behind three dots. */
export function RowMenu({ label, expanded, disabled, onPress }: RowMenuProps) {
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityState={{ expanded }}
      aria-expanded={expanded}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [sheet.menu, (pressed || disabled) && { opacity: OPACITY.disabled }]}
    >
      <Icon name="more" color={COLORS.textSecondary} />
    </Tap>
  );
}

/**
 * The menu button has the least touch target as its size with the icon centred in it, so the area
 * to press doesn't depend on the size of the icon.
 */
const sheet = StyleSheet.create({
  block: { gap: SPACE.s },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  person: { flex: 1 },
  details: {
    gap: SPACE.xs,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
  menu: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
