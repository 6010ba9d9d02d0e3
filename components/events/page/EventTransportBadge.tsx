/*
 * Shows a rider's transport as a coloured pill that unfolds into details when pressed. Whether it
 * is open is the badge's own state, while the mode of the row picks the colour and the content.
 * The details are a separate component, so a participant's row can show them without the pill.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { TransportRow } from '@/lib/events/eventCompany';
import { passengerSeats, transportBadge } from '@/lib/events/transportTexts';

interface EventTransportBadgeProps {
  value: TransportRow;
  name: string;
}

/**
 * Has no colour for 'skip'. The early return for that mode is what lets the badge look up
 * TONE[mode] below.
 */
const TONE = { offer: '#6DA7FF', need: '#FFB340' };

/** What a rider offers or needs on the way, in short; a touch shows the rest. */
export function EventTransportBadge({ value, name }: EventTransportBadgeProps) {
  // Stands before the early return, because hooks must run in the same order at each render, also
  // when the mode changes to 'skip'.
  const [open, setOpen] = useState(false);
  const { mode, bike_spaces: bikes } = value;
  if (mode === 'skip') return null;
  // Used both as the visible text and in the spoken label, so the two can't drift apart.
  const summary = transportBadge(value);
  return (
    <View style={sheet.block}>
      <Tap
        accessibilityLabel={`Транспорт: ${name} · ${summary}`}
        accessibilityState={{ expanded: open }}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        style={[sheet.badge, { borderColor: TONE[mode] }]}
      >
        <Text style={[TYPE.strong, { color: TONE[mode] }]}>{summary}</Text>
        <Text style={[TYPE.strong, { color: TONE[mode] }]}>{open ? '−' : '+'}</Text>
      </Tap>
      {open ? (
        <View style={sheet.details}>
          <Text style={TYPE.caption}>ТРАНСПОРТ</Text>
          {mode === 'offer' ? (
            <Text style={TYPE.body}>{`Мест для мотоциклов: ${bikes}`}</Text>
          ) : null}
          <TransportDetails value={value} />
        </View>
      ) : null}
    </View>
  );
}

/** The seats and the rider's own words. */
export function TransportDetails({ value }: { value: TransportRow }) {
  // A note of spaces only becomes an empty string and adds no blank line.
  const note = value.note.trim();
  return (
    <>
      <Text style={TYPE.body}>{passengerSeats(value)}</Text>
      {note ? (
        <Text selectable style={TYPE.body}>
          {note}
        </Text>
      ) : null}
      <Text style={TYPE.caption}>Детали поездки уточняйте в чате выезда.</Text>
    </>
  );
}

const sheet = StyleSheet.create({
  block: { gap: SPACE.s },
  badge: {
    alignSelf: 'flex-start',
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.m,
    borderRadius: RADIUS.pill,
    borderWidth: 1,
  },
  details: {
    gap: SPACE.xs,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
});
