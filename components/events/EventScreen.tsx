/*
 * Shows one event by the id in the route and keeps it fresh by polling. EventScreen reads the id
 * and mounts EventPage with it as key; EventPage queries the card and picks between a redirect,
 * skeletons, an error, a not-found state, an invitation to sign in and the event's details.
 * Failures of actions and of reading share one error line. The details get callbacks to reload the
 * card and to report their own failures to that line.
 */
import { Redirect, router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardDoneBar, KeyboardForm } from '@/components/ui/keyboard';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { getSocialAuthIdentity, useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import { loadEventCard, readEventCard } from '@/lib/events/eventCards';
import { shareEvent } from '@/lib/events/eventInvitation';
import { isEventId } from '@/lib/events/eventUrl';
import { socialError, socialReadError } from '@/lib/events/socialError';
import { useAuthStore } from '@/lib/signIn/authStore';

import { openSignIn } from './page/openSignIn';
import { RaceEventDetails } from './page/RaceEventDetails';
import { RideEventDetails } from './page/RideEventDetails';

/**
 * Thirty seconds between background reads of the open card.
 */
const POLL_MS = 30_000;

/** The page of an event that riders organise, also for visitors who followed a link. */
export function EventScreen() {
  // A route without an id yields an empty string, so the page below can treat it like other ids
  // that don't pass isEventId.
  const { id = '' } = useLocalSearchParams<{ id: string }>();
  // The next event opens in the same screen, but at its own top.
  return <EventPage key={id} id={id} />;
}

/**
 * The details are keyed by event id and profile id, so a change of account remounts them and drops
 * the local state of the former one.
 */
function EventPage({ id }: { id: string }) {
  const identity = useSocialAuthIdentity();
  const profileId = useAuthStore((state) => state.profile?.id);
  const [failure, setFailure] = useState('');
  const [refreshKey, setRefreshKey] = useState(0);
  // An id of the wrong form isn't sent to loadEventCard: the query resolves to null at once. The
  // not-found state then shows to guests too, whereas a guest with a well-formed id and no event
  // is invited to sign in.
  const isLink = isEventId(id);
  const card = useQuery(
    id,
    (_signal, isReload) => (isLink ? loadEventCard(id, isReload) : Promise.resolve(null)),
    { everyMs: POLL_MS, known: () => readEventCard(id) },
  );
  const event = card.data;
  // Guided trips have a page of their own. This early return has to stay below the hooks, which
  // must run in the same order on every render.
  if (event?.management_kind === 'guide') return <Redirect href={`/guides/trip/${event.id}`} />;

  const isRide = event?.kind === 'ride';
  // Three ids must agree: the signed-in identity, the loaded profile and the event's author. While
  // the profile still belongs to another account, the edit button stays hidden.
  const isAuthor = !!identity && identity === profileId && identity === event?.author_id;
  // The work has already started when it gets here. Its rejection is turned into text for the
  // error line and would otherwise go unhandled.
  const attempt = (work: Promise<void>) => {
    setFailure('');
    work.catch((error: unknown) => setFailure(socialError(error)));
  };
  // A failed action takes precedence over a read error below, so its message is cleared before the
  // reload or it would outlive it.
  const refresh = () => {
    setFailure('');
    void card.reload();
  };
  const share = {
    label: 'Поделиться выездом',
    icon: 'share',
    // This object is built on every render, also before the card has arrived, hence the check for
    // an event.
    onPress: () => event && attempt(shareEvent(event)),
  } as const;
  const edit = {
    label: 'Редактировать выезд',
    text: 'Изменить',
    onPress: () => {
      // The identity is read anew at the press. If the account has changed since this render, it
      // no longer equals the profile id and nothing opens.
      if (getSocialAuthIdentity() === profileId) router.push(`/event/edit/${id}`);
    },
  };
  // An event that hasn't loaded also selects the race details, but the element is rendered only
  // once there is an event.
  const EventDetails = isRide ? RideEventDetails : RaceEventDetails;
  // A read error is held back while a load or refresh is running, so it shows only after the
  // latest attempt has ended.
  const hasFailed = !!card.error && !card.isLoading && !card.isRefreshing;
  const problem = failure || (hasFailed ? socialReadError(card.error) : '');
  return (
    <View style={sheet.screen}>
      <AppHeader
        title={event?.kind === 'race' ? 'Гонка' : 'Выезд'}
        showBack
        showActions={!!identity && !isRide}
        rightAction={isAuthor ? edit : isRide ? share : undefined}
        secondaryAction={isAuthor && isRide ? share : undefined}
      />
      <KeyboardForm
        contentContainerStyle={sheet.page}
        refreshControl={
          <PullToRefresh
            refreshing={card.isRefreshing}
            onRefresh={() => {
              // Only the pull gesture raises this number, which is handed to the details as
              // refreshKey. The 'Обновить карточку' actions reload the card alone.
              setRefreshKey(refreshKey + 1);
              refresh();
            }}
          />
        }
      >
        {card.isLoading ? <SkeletonCards count={3} height={180} /> : null}
        {problem ? (
          <View>
            <ErrorText text={problem} />
            <Action title="Обновить карточку" onPress={refresh} />
          </View>
        ) : null}
        {event === null && (identity || !isLink) && !problem ? (
          <EmptyState
            icon="calendar"
            title="Анонс не найден или недоступен."
            action={{ title: 'Обновить карточку', onPress: refresh }}
          />
        ) : null}
        {identity === null && !event && !card.isLoading && isLink ? (
          <Card>
            <Text accessibilityRole="header" style={TYPE.section}>
              Приглашение на выезд
            </Text>
            <Text style={TYPE.body}>Войдите в свой аккаунт, чтобы проверить доступ к выезду.</Text>
            <Button title="Войти в VELQ" onPress={() => attempt(openSignIn(id))} />
          </Card>
        ) : null}
        {event ? (
          <EventDetails
            key={`${event.id} ${profileId}`}
            event={event}
            refreshKey={refreshKey}
            onRefresh={refresh}
            onFailure={setFailure}
          />
        ) : null}
      </KeyboardForm>
      <KeyboardDoneBar />
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  page: { ...PAGE, gap: SPACE.xl, paddingTop: SPACE.s, paddingBottom: SPACE.xxl * 2 },
});
