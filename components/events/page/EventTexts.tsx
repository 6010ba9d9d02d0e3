/*
 * Turns an event into the text blocks of its page: a heading with its state, a description and a
 * row of chips. The state isn't stored anywhere: it is worked out at each render from the event
 * and the current time that useNow supplies. The description and the chips render nothing when
 * they have no text to show.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { EVENT_AUDIENCES, EXPERIENCE_LABELS, type SocialEvent } from '@/lib/events/event';
import { eventHasEnded, isDayRide } from '@/lib/events/eventTiming';
import { useNow } from '@/lib/time/useNow';

/**
 * Typed as a Record over the audiences, so a new audience doesn't compile until it has an icon.
 */
const AUDIENCE_ICONS: Record<SocialEvent['audience'], IconName> = {
  everyone: 'riders',
  friends: 'addRider',
  invite: 'lock',
};

/**
 * The order of the checks decides. A cancelled event says so whatever the time, and one still
 * ahead gets an empty text, which the heading takes as no line at all. With the start and now both
 * at 07:00 the comparison is false, so the event counts as begun.
 */
function stateOf(event: SocialEvent, now: number): string {
  if (event.status === 'cancelled') return 'Отменён';
  if (Date.parse(event.starts_at) > now) return '';
  if (eventHasEnded(event, now)) return 'Выезд состоялся';
  return isDayRide(event) ? 'Выезд сегодня' : 'Выезд идёт';
}

/**
 * The tag makes two-way choices: every kind but 'ride' is headed as a race, every discipline but
 * 'enduro' as motocross.
 */
export function EventHeading({ event }: { event: SocialEvent }) {
  const { kind, discipline, audience, title, status } = event;
  const state = stateOf(event, useNow('minute'));
  return (
    <View style={sheet.heading}>
      <View style={sheet.tags}>
        <Text style={sheet.tag}>
          {`${kind === 'ride' ? 'ВЫЕЗД' : 'ГОНКА'} · ${discipline === 'enduro' ? 'ЭНДУРО' : 'МОТОКРОСС'}`}
        </Text>
        <View style={sheet.audience}>
          <Icon name={AUDIENCE_ICONS[audience]} size={14} color={COLORS.textSecondary} />
          <Text style={TYPE.caption}>
            {audience === 'everyone' ? 'Для всех' : EVENT_AUDIENCES[audience]}
          </Text>
        </View>
      </View>
      <Text accessibilityRole="header" style={TYPE.screen}>
        {title}
      </Text>
      {state ? (
        <Text style={[TYPE.strong, status === 'cancelled' && { color: COLORS.danger }]}>
          {state}
        </Text>
      ) : null}
    </View>
  );
}

export function EventDescription({ text }: { text: string }) {
  // Trimming serves the test only; the text itself is shown with its own spaces and line breaks.
  if (!text.trim()) return null;
  return (
    <View style={sheet.description}>
      <Text accessibilityRole="header" style={TYPE.section}>
        О выезде
      </Text>
      <Text selectable style={TYPE.body}>
        {text}
      </Text>
    </View>
  );
}

/** For whom an event is; of other events than outings also how and where one rides. */
export function EventChips({ event }: { event: SocialEvent }) {
  const { kind, pace, terrain, experiences } = event;
  // Each entry is a text or something falsy: false for a ride, an empty string for a blank pace or
  // terrain, and also for no experience levels, since joining an empty list gives ''. The filter
  // drops these, so a ride has one chip at most.
  const chips = [
    kind !== 'ride' && pace.trim() && `Темп: ${pace}`,
    kind !== 'ride' && terrain.trim() && `Рельеф: ${terrain}`,
    experiences.map((level) => EXPERIENCE_LABELS[level]).join(' · '),
  ].filter(Boolean);
  if (chips.length === 0) return null;
  return (
    <View style={sheet.chips}>
      {chips.map((chip, index) => (
        <Text key={index} style={sheet.chip}>
          {chip}
        </Text>
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  heading: { gap: SPACE.s },
  tags: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACE.s,
  },
  tag: { ...TYPE.caption, fontWeight: '600', color: COLORS.accent },
  audience: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.surface,
  },
  description: { gap: SPACE.s },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  chip: {
    ...TYPE.body,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: COLORS.surface,
  },
});
