/*
 * Builds a rider's page from the id in the route. The screen first settles whether there is an
 * account; with one, RiderPage loads the profile and the connection side by side and waits for
 * both. Profile then arranges the details, the relation, the activity and the achievements, and
 * MoreActions adds removal, blocking and reports. One relation object is passed down through them,
 * so a change made in any part is seen by the others.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

import { ReportSheet, type ReportTarget } from '@/components/safety/ReportSheet';
import { Disclosure } from '@/components/ui/Disclosure';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { Notice, OfflineNote } from '@/components/ui/Notice';
import { Skeleton, SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, RADIUS, SPACE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';
import { connectionError } from '@/lib/social/connections';
import { getRider, type RiderProfile } from '@/lib/social/riderApi';

import { OwnProfileActions } from './OwnProfileActions';
import { RiderAchievements } from './RiderAchievements';
import { RiderActivity } from './RiderActivity';
import { RiderDetails } from './RiderDetails';
import { RiderRelation } from './RiderRelation';
import { useRiderRelation, type Relation } from './useRiderRelation';

/**
 * Tests the length and the characters, in either case, but not where the dashes stand.
 */
const RIDER_ID = /^[0-9a-f-]{36}$/i;

/** A rider, and how the account stands to them. */
export function RiderScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const router = useRouter();
  const pageEnd = usePageEnd();
  // Has three outcomes below: a string shows the page, null asks to sign in, and undefined, not
  // settled yet, shows the skeleton.
  const identity = useSocialAuthIdentity();
  // The key joins account and rider, so a change of either mounts a new page and no state of the
  // former one is carried over.
  return (
    <ScrollView style={sheet.screen} contentContainerStyle={[sheet.content, pageEnd]}>
      {identity ? (
        <RiderPage key={`${identity} ${id}`} id={id} ownId={identity} />
      ) : identity === null ? (
        <EmptyState
          icon="rider"
          title="Войдите в аккаунт для дружбы и общения."
          action={{ title: 'Войти', onPress: () => router.push('/(auth)/login') }}
        />
      ) : (
        <PageToCome />
      )}
    </ScrollView>
  );
}

function PageToCome() {
  return (
    <>
      <Skeleton height={168} radius={RADIUS.card} />
      <SkeletonCards count={2} />
    </>
  );
}

function RiderPage({ id, ownId }: { id: string; ownId: string }) {
  const isOwn = id === ownId;
  const isValid = RIDER_ID.test(id);
  // An id that doesn't match the pattern is replaced by a null key.
  const rider = useQuery(isValid ? id : null, (signal) => getRider(id, { signal }), {
    anew: 'opening',
  });
  // There is no relation to oneself, so the own page passes null as well; with a null peer, change
  // returns without doing anything.
  const relation = useRiderRelation(isValid && !isOwn ? id : null);

  if (rider.isLoading || relation.isLoading) return <PageToCome />;
  // A failed reload that still has a profile to show doesn't count: the page stays, and only a
  // failure without data is reported as the rider's.
  const isUnknown = !rider.data && !!rider.error;
  // The rider's failure goes first, since without the profile there is nothing to relate to.
  // Otherwise it is the relation's error, which is an empty string when all went well and then
  // shows no notice.
  const failure = isUnknown ? connectionError(rider.error) : relation.error;
  // Loads both again; the relation's reload also clears the message of a failed change. The notice
  // prefers relation.repeat, so after a failed change that can be repeated, its button makes that
  // change and doesn't load the page.
  const reload = () => {
    void rider.reload();
    relation.reload();
  };
  return (
    <>
      {rider.isStale ? <OfflineNote onRetry={reload} /> : null}
      {failure ? (
        <Notice
          icon="alert"
          tone="danger"
          text={failure}
          action={{ title: 'Повторить', onPress: relation.repeat ?? reload }}
        />
      ) : null}
      {rider.data ? (
        <Profile rider={rider.data} ownId={ownId} relation={relation} />
      ) : (
        <EmptyState icon="rider" title="Райдер не найден или профиль недоступен" />
      )}
    </>
  );
}

interface ProfileProps {
  rider: RiderProfile;
  ownId: string;
  relation: Relation;
}

function Profile({ rider, ownId, relation }: ProfileProps) {
  const { id } = rider;
  // Undefined on the own page and when the connection couldn't be loaded. Then the relation
  // buttons are left out, but activity and achievements stay, as only a known block hides them.
  const { state } = relation;
  const isOwn = id === ownId;
  // The activity is keyed by friendship, so going from 'pending' to 'accepted' mounts it anew and
  // has it load what a friend may see.
  return (
    <>
      <RiderDetails rider={rider}>
        {isOwn ? (
          <OwnProfileActions />
        ) : state ? (
          <RiderRelation rider={rider} ownId={ownId} relation={relation} state={state} />
        ) : null}
        {/* A new friend may see more. */}
        {state?.blocked ? null : (
          <RiderActivity key={state?.friendship ?? ''} owner={ownId} id={id} />
        )}
      </RiderDetails>
      {state?.blocked ? null : <RiderAchievements id={id} />}
      {isOwn ? null : <MoreActions rider={rider} ownId={ownId} relation={relation} />}
    </>
  );
}

function MoreActions({ rider, ownId, relation }: ProfileProps) {
  // What is being reported, null while nothing is. Closing the sheet sets it back to null.
  const [target, setTarget] = useState<ReportTarget | null>(null);
  const { state, running, change } = relation;
  // Blocking also ends the friendship, so it waits for a second, explicit answer; the cancel
  // button has no handler and changes nothing.
  const askToBlock = () =>
    showAlert('Заблокировать райдера?', 'Дружба будет удалена, личный контакт закрыт.', [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Заблокировать', style: 'destructive', onPress: () => change('block') },
    ]);
  // Removal and blocking need a known state without a block. A report needs neither, so it can be
  // made about a blocked rider too, or when the connection couldn't be loaded.
  return (
    <Disclosure title="Ещё действия" summary="Жалоба и блокировка">
      <ListPanel>
        {state && !state.blocked ? (
          <>
            {state.friendship === 'accepted' ? (
              <ListRow
                title="Удалить из друзей"
                opens={false}
                disabled={running !== null}
                onPress={() => change('remove')}
              />
            ) : null}
            <ListRow
              title="Заблокировать"
              tone="danger"
              opens={false}
              disabled={running !== null}
              onPress={askToBlock}
            />
          </>
        ) : null}
        <ListRow
          title="Пожаловаться на райдера"
          opens={false}
          onPress={() =>
            setTarget({ type: 'profile', id: rider.id, label: `Профиль ${rider.name}` })
          }
        />
      </ListPanel>
      <ReportSheet owner={ownId} target={target} onClose={() => setTarget(null)} />
    </Disclosure>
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
