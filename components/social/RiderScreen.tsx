import { useFocusEffect, useLocalSearchParams, useRouter } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { OfflineNote } from '@/components/ui/Notice';
import { Skeleton, SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState, ErrorState } from '@/components/ui/StateMessage';
import { CONTENT_MAX_WIDTH, RADIUS, SCREEN_EDGE, SPACE } from '@/components/ui/tokens';
import { getRider, type RiderProfile } from '@/lib/social/riderApi';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { queryWithDeadline } from '@/lib/notifications/queryDeadline';

import { RiderAchievements } from './RiderAchievements';
import { RiderDetails } from './RiderDetails';

const RIDER_ID = /^[0-9a-f-]{36}$/i;

/** What everyone may see of a rider. */
export function RiderScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const identity = useSocialAuthIdentity();
  return identity ? <RiderPage key={`${identity} ${id}`} id={id} ownId={identity} /> : null;
}

interface ShownRider {
  /** Null when there is none, or none to be seen; undefined until the first answer. */
  rider?: RiderProfile | null;
  failed: boolean;
}

/** Read anew at each visit; what was there stays until the answer comes. */
function useRider(id: string) {
  const [shown, setShown] = useState<ShownRider>({ failed: false });
  const latest = useRef(0);
  const load = useCallback(async () => {
    const request = (latest.current += 1);
    const answer = RIDER_ID.test(id)
      ? await queryWithDeadline(() => getRider(id)).promise.catch(() => undefined)
      : null;
    if (request !== latest.current) return;
    setShown(({ rider }) =>
      answer === undefined ? { rider, failed: true } : { rider: answer, failed: false },
    );
  }, [id]);
  useFocusEffect(
    useCallback(() => {
      void load();
      return () => {
        latest.current += 1;
      };
    }, [load]),
  );
  const retry = () => {
    setShown({ ...shown, failed: false });
    void load();
  };
  return { ...shown, retry };
}

function RiderPage({ id, ownId }: { id: string; ownId: string }) {
  const router = useRouter();
  const insets = useSafeAreaInsets();
  const { rider, failed, retry } = useRider(id);
  return (
    <ScrollView
      style={sheet.screen}
      contentContainerStyle={[sheet.content, { paddingBottom: insets.bottom + SPACE.xl }]}
    >
      {rider ? (
        <>
          {failed ? <OfflineNote onRetry={retry} /> : null}
          <RiderDetails rider={rider}>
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
      ) : failed ? (
        <ErrorState text="Проверьте сеть и повторите." onRetry={retry} />
      ) : rider === null ? (
        <EmptyState icon="rider" title="Райдер не найден или профиль недоступен" />
      ) : (
        <>
          <Skeleton height={168} radius={RADIUS.card} />
          <SkeletonCards count={2} />
        </>
      )}
    </ScrollView>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: {
    width: '100%',
    maxWidth: CONTENT_MAX_WIDTH,
    alignSelf: 'center',
    gap: SPACE.xl,
    paddingHorizontal: SCREEN_EDGE,
    paddingTop: SPACE.l,
  },
});
