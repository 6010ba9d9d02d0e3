import { useLocalSearchParams, useRouter } from 'expo-router';
import { ScrollView, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { OfflineNote } from '@/components/ui/Notice';
import { Skeleton, SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState, ErrorState } from '@/components/ui/StateMessage';
import { PAGE, RADIUS, SPACE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import { getRider } from '@/lib/social/riderApi';

import { RiderAchievements } from './RiderAchievements';
import { RiderDetails } from './RiderDetails';

const RIDER_ID = /^[0-9a-f-]{36}$/i;

/** What everyone may see of a rider. */
export function RiderScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const identity = useSocialAuthIdentity();
  return identity ? <RiderPage key={`${identity} ${id}`} id={id} ownId={identity} /> : null;
}

function RiderPage({ id, ownId }: { id: string; ownId: string }) {
  const router = useRouter();
  const insets = useSafeAreaInsets();
  const { data, error, isLoading, isStale, reload } = useQuery(
    RIDER_ID.test(id) ? id : null,
    (signal) => getRider(id, { signal }),
    { anew: 'opening' },
  );
  return (
    <ScrollView
      style={sheet.screen}
      contentContainerStyle={[sheet.content, { paddingBottom: insets.bottom + SPACE.xl }]}
    >
      {data ? (
        <>
          {isStale ? <OfflineNote onRetry={reload} /> : null}
          <RiderDetails rider={data}>
            {id === ownId ? (
              <Button
                title="Редактировать профиль"
                icon="edit"
                kind="secondary"
                onPress={() => router.push('/profile/edit')}
              />
            ) : null}
          </RiderDetails>
          <RiderAchievements riderId={id} />
        </>
      ) : isLoading ? (
        <>
          <Skeleton height={168} radius={RADIUS.card} />
          <SkeletonCards count={2} />
        </>
      ) : error ? (
        <ErrorState text="Проверьте сеть и повторите." onRetry={reload} />
      ) : (
        <EmptyState icon="rider" title="Райдер не найден или профиль недоступен" />
      )}
    </ScrollView>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: {
    ...PAGE,
    gap: SPACE.xl,
    paddingTop: SPACE.l,
  },
});
