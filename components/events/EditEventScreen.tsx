import { Redirect, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { safeBack } from '@/components/header/safeBack';
import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE } from '@/components/ui/tokens';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import type { EventMeeting, SocialEvent } from '@/lib/events/event';
import { getEvent, getMeeting, isRestorable } from '@/lib/events/eventsApi';
import { eventEditingEnded } from '@/lib/events/eventTiming';
import { socialReadError } from '@/lib/events/socialError';
import { serverTime } from '@/lib/time/serverTime';

import { EventAccount } from './EventAccount';
import { EventForm } from './form/EventForm';

interface EditedEvent {
  event: SocialEvent;
  meeting: EventMeeting | null;
}

async function readOwnEvent(
  id: string,
  accountId: string,
  signal: AbortSignal,
): Promise<EditedEvent> {
  const event = await getEvent(id, signal);
  if (!event) throw new Error('Анонс не найден.');
  if (event.author_id !== accountId) throw new Error('Изменить анонс может только автор.');
  const isOpen = event.status === 'published' && !eventEditingEnded(event, serverTime());
  const meeting = isOpen || isRestorable(event) ? await getMeeting(id, signal) : null;
  return { event, meeting };
}

export function EditEventScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return (
    <EventAccount title="Изменить выезд" waiting="Подтверждаем аккаунт…">
      {(accountId) => <OwnEvent key={id} id={id} accountId={accountId} />}
    </EventAccount>
  );
}

function OwnEvent({ id, accountId }: { id: string; accountId: string }) {
  // What is typed rests on this very revision: nothing is read anew beneath the rider's hands.
  const { data, error } = useQuery(`edit:${id}`, (signal) => readOwnEvent(id, accountId, signal), {
    once: true,
  });
  if (data?.event.management_kind === 'guide') {
    return <Redirect href={`/guides/manage/trip/${id}`} />;
  }
  const isCancelledRide = !!data && isRestorable(data.event);
  return (
    <View style={sheet.screen}>
      <AppHeader
        title={isCancelledRide ? 'Выезд' : 'Изменить выезд'}
        showBack
        showActions={false}
      />
      {data ? (
        <EventForm key={data.event.revision} {...data} />
      ) : error ? (
        <View style={sheet.failure}>
          <ErrorText text={socialReadError(error)} />
          <Action title="Вернитесь в карточку и повторите загрузку." onPress={safeBack} />
        </View>
      ) : (
        <ActivityIndicator color={COLORS.accent} style={sheet.loading} />
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  failure: { padding: SPACE.l, gap: SPACE.s },
  loading: { flex: 1 },
});
