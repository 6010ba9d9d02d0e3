/*
 * Lists the events and races a rider is going to, as seen by the account that looks. The loader is
 * bound to both ids and given to useRiderResource, whose data and error decide what the section
 * shows: feedback, a note that plans are hidden, an empty text or the rows. Each row opens the
 * page of its event or race.
 */
import { useRouter } from 'expo-router';
import { useCallback } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { ListPanel } from '@/components/ui/ListRow';
import { Section } from '@/components/ui/Section';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { planDate } from '@/lib/social/activityTexts';
import { getRiderPlans, type RiderPlan } from '@/lib/social/riderActivity';
import { useRiderResource } from '@/lib/social/useRiderResource';

import { Feedback, Hidden, type ActivitySectionProps } from './ActivityFeedback';

/**
 * Indexed by a plan's audience, so each audience that a plan can have needs a text here.
 */
const AUDIENCES = {
  everyone: 'Открытое событие',
  friends: 'Для друзей',
  invite: 'По приглашению',
} as const;

/** Where a rider will be: only what the one who looks could find anyway. */
export function Upcoming({ owner, id }: ActivitySectionProps) {
  // A render alone keeps the same function; only another owner or rider makes a new one. Without
  // the memo the hook would be handed a different loader at every render.
  const load = useCallback(
    (signal: AbortSignal) => getRiderPlans(owner, id, { signal }),
    [owner, id],
  );
  const { data, error, run } = useRiderResource(owner, load);
  // The order matters: data is looked at first, so an error is shown only while there is none.
  // Hidden plans come before the empty check, or they could be taken for a rider without plans.
  return (
    <Section title="Ближайшие выезды и гонки">
      {!data ? (
        <Feedback error={error} retry={() => void run()} height={88} />
      ) : data.visibility === 'hidden' ? (
        <Hidden label="Планы скрыты" />
      ) : data.items.length === 0 ? (
        <Text style={sheet.empty}>Пока нет предстоящих событий, доступных вам.</Text>
      ) : (
        <>
          <ListPanel>
            {data.items.map((plan) => (
              <PlanRow key={`${plan.kind} ${plan.id}`} plan={plan} />
            ))}
          </ListPanel>
          {data.has_more ? <Text style={TYPE.caption}>Показаны ближайшие 50 событий.</Text> : null}
        </>
      )}
    </Section>
  );
}

/**
 * Its key in the list joins kind and id, so an event and a race that share an id remain two rows.
 */
function PlanRow({ plan }: { plan: RiderPlan }) {
  const router = useRouter();
  const date = planDate(plan);
  // An empty city falls through to the region as well, not just a missing one. With neither, the
  // row shows the date without a separator.
  const place = plan.city || plan.region;
  // Any kind other than 'event' opens as a race.
  const open = () =>
    router.push({
      pathname: plan.kind === 'event' ? '/event/[id]' : '/race/[id]',
      params: { id: plan.id },
    });
  return (
    <Tap accessibilityLabel={`${plan.title}, ${date}`} onPress={open} style={sheet.row}>
      {({ pressed }) => (
        <View style={[sheet.content, pressed && { opacity: OPACITY.pressed }]}>
          <Icon name="calendar" color={COLORS.accent} />
          <View style={sheet.texts}>
            <Text numberOfLines={2} style={TYPE.title}>
              {plan.title}
            </Text>
            <Text style={TYPE.body}>{place ? `${date} · ${place}` : date}</Text>
            <Text style={TYPE.caption}>
              {plan.role === 'organizer' ? 'Организует' : 'Участвует'} · {AUDIENCES[plan.audience]}
            </Text>
          </View>
        </View>
      )}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  empty: { ...TYPE.body, color: COLORS.textSecondary },
  row: { backgroundColor: COLORS.surface },
  content: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, padding: SPACE.l },
  texts: { flex: 1, gap: 2 },
});
