/*
 * Shows what a single activity added to the explored map and opens the passport when tapped.
 * Consent, confirmation and the activity's entry are read from the viewer's exploration state, and
 * a refresh is asked for on mount and whenever the account or the activity changes. Until the
 * entry is there, the card says that the contribution is being worked out.
 */
import { router } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { refreshExploration } from '@/lib/exploration/exploration';
import { squareKilometres } from '@/lib/exploration/figures';

import { OPEN_LAND } from './explorationColors';
import { useOwnExploration } from './useOwnExploration';

interface ExplorationResultProps {
  /** "velq:" or "apple_health:" and the id of the ride or workout. */
  activityId: string;
}

/** What one activity has added to the rider's explored map. Opens the passport. */
export function ExplorationResult({ activityId }: ExplorationResultProps) {
  const identity = useSocialAuthIdentity();
  // Only ids that begin with 'apple_health:' need the health consent; for others the card shows
  // without it.
  const isShown = useOwnExploration(
    ({ healthConsent }) => healthConsent || !activityId.startsWith('apple_health:'),
  );
  const isConfirmed = useOwnExploration(({ confirmed }) => confirmed);
  // No snapshot and a snapshot without this activity both give undefined, and both show the
  // waiting text.
  const activity = useOwnExploration(({ snapshot }) =>
    snapshot?.activities.find(({ id }) => id === activityId),
  );

  // Runs even while the card is hidden, since the check for that comes later.
  useEffect(() => {
    void refreshExploration();
  }, [identity, activityId]);

  // Stands below all hooks, because React needs the same hooks to run in each render.
  if (!isShown) return null;
  // The figure doesn't wait for confirmation; isConfirmed changes only the caption at the bottom.
  return (
    <Tap onPress={() => router.push('/exploration')} style={sheet.card}>
      <View style={sheet.badge}>
        <Icon name="compass" color={OPEN_LAND} />
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.caption}>Исследование за эту активность</Text>
        <Text style={activity ? sheet.figure : TYPE.strong}>
          {activity
            ? `${squareKilometres(activity.newAreaM2, 2)} новых км²`
            : 'Рассчитываем вклад в вашу карту'}
        </Text>
        {activity?.duplicate ? (
          <Text style={TYPE.body}>Эта активность уже учтена из другого источника.</Text>
        ) : null}
        {activity?.newRoute ? (
          <Text style={TYPE.body}>Новый маршрут · не менее 70% пути в незнакомых местах</Text>
        ) : null}
        <Text style={TYPE.caption}>
          {isConfirmed
            ? 'По истории на дату активности'
            : 'Предварительно · ожидается подтверждение'}
          {' · Открыть паспорт →'}
        </Text>
      </View>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  card: {
    flexDirection: 'row',
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  badge: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  texts: { flex: 1, gap: SPACE.xs },
  figure: { ...TYPE.section, ...TABULAR },
});
