/*
 * Shows the first few recent rides of one owner from the profile store, with texts for updating,
 * failure and an empty history. It doesn't start the first load itself; only the retry button
 * fetches. Rides already there stay visible during an update or after a failure, and just the text
 * around them changes.
 */
import { useRouter } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { SessionHistory } from '@/components/history/SessionHistory';
import { Button } from '@/components/ui/Button';
import { Section } from '@/components/ui/Section';
import { Skeleton } from '@/components/ui/Skeleton';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useProfileStore } from '@/lib/profile/profileStore';

/**
 * Also sizes the placeholder: 3 rides of 96 make 288.
 */
const SHOWN = 3;

export function RecentRides({ ownerId }: { ownerId: string }) {
  const router = useRouter();
  // False until the store's history belongs to this owner, for instance right after a change of
  // account.
  const isOwn = useProfileStore((state) => state.historyOwner === ownerId);
  const loading = useProfileStore((state) => state.historyLoading);
  const loaded = useProfileStore((state) => state.historyLoaded);
  // An error left from another owner's history doesn't count here.
  const failed = useProfileStore((state) => state.historyError) && isOwn;
  const sessions = useProfileStore((state) => state.recentSessions);
  // The filter has to come before the slice: if two of the first three sessions were another
  // rider's, slicing first would leave one ride though more exist. Nothing is sorted here, so the
  // order of the store decides which three are taken.
  const rides = sessions.filter((ride) => ride.ownerId === ownerId).slice(0, SHOWN);
  // A history of another owner counts as busy even when nothing is loading, so the rider sees the
  // placeholder and not an empty history.
  const busy = !isOwn || loading;
  // Tells a first load from an update. Without rides, busy shows the placeholder and a failure
  // says that loading failed; with rides, the list stays and the text speaks of the earlier
  // history. The invitation to start a ride needs a finished load that is neither busy nor failed,
  // so it can't flash up beforehand.
  const hasRides = rides.length > 0;
  return (
    <Section
      title="Последние заезды"
      link={{ title: 'Вся история →', onPress: () => router.push('/history') }}
      style={sheet.section}
    >
      <View style={sheet.busy}>
        {busy ? (
          <>
            <ActivityIndicator size="small" color={COLORS.textSecondary} />
            <Text style={TYPE.caption}>
              {hasRides ? 'Обновляем поездки…' : 'Загружаем поездки…'}
            </Text>
          </>
        ) : null}
      </View>
      {failed ? (
        <View style={sheet.message}>
          <Text accessibilityRole="alert" style={sheet.reason}>
            {hasRides
              ? 'Не удалось обновить поездки. Показана предыдущая история.'
              : 'Не удалось загрузить поездки.'}
          </Text>
          <Button
            title="Повторить загрузку поездок"
            icon="refresh"
            kind="secondary"
            disabled={loading}
            onPress={() => void useProfileStore.getState().fetchRecentSessions()}
          />
        </View>
      ) : null}
      {busy && !hasRides ? <Skeleton height={SHOWN * 96} radius={RADIUS.card} /> : null}
      <SessionHistory sessions={rides} compact showTitle={false} />
      {!hasRides && loaded && !busy && !failed ? (
        <View style={sheet.message}>
          <Text style={sheet.empty}>Здесь появятся ваши записанные заезды.</Text>
          <Button title="Начать заезд" onPress={() => router.navigate('/(tabs)/go')} />
        </View>
      ) : null}
    </Section>
  );
}

/**
 * The busy row is mounted even when it has no content; its negative margins take back part of the
 * gaps around it.
 */
const sheet = StyleSheet.create({
  section: { gap: SPACE.s },
  // Keeps its place, so that the rides stay where they are when they have been updated.
  busy: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    minHeight: 20,
    // Between the heading and the rides, whose distance is the same as in the other sections.
    marginTop: -(SPACE.l + SPACE.xs),
    marginBottom: -SPACE.xs,
  },
  message: { gap: SPACE.m },
  reason: { ...TYPE.body, color: COLORS.warning },
  empty: { ...TYPE.body, color: COLORS.textSecondary },
});
