/*
 * Builds the page of a race from one event, from the heading down to the links and actions. The
 * author is loaded separately by id, so the rest of the page doesn't wait for it, and a failed
 * load shows its error in place. Sharing and signing in go through attempt, which passes their
 * failures to onFailure. The place card leads to the map tab and sets the shared event filters on
 * the way.
 */
import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { openTab } from '@/components/header/tabVisit';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { EventWeather } from '@/components/weather/EventWeather';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import { hasPublicPoint, type SocialEvent } from '@/lib/events/event';
import { loadEventAuthor } from '@/lib/events/eventCards';
import { shareEvent } from '@/lib/events/eventInvitation';
import { useEventFilters } from '@/lib/events/eventList';
import { eventHasEnded } from '@/lib/events/eventTiming';
import { placeLines } from '@/lib/events/placeLines';
import { socialError, socialReadError } from '@/lib/events/socialError';
import { useNow } from '@/lib/time/useNow';

import { EventBookmark } from './EventBookmark';
import { EventDateCard } from './EventDateCard';
import { EventLinks } from './EventLinks';
import { EventParticipation } from './EventParticipation';
import { EventPersonRow } from './EventPersonRow';
import { EventChips, EventDescription, EventHeading } from './EventTexts';
import { openSignIn } from './openSignIn';
import { eventLocation } from './RideDays';
import type { EventDetailsProps } from './RideEventDetails';

/** A race that riders organise themselves. */
export function RaceEventDetails({ event, refreshKey, onRefresh, onFailure }: EventDetailsProps) {
  // The organizer is a text of the event and is shown as it stands. The author is a rider with a
  // profile to open, so the page can name both.
  const { starts_at: startsAt, duration_minutes: minutes, timezone, organizer } = event;
  // Only a value of exactly null brings up the sign-in button; anything else leaves it hidden.
  const identity = useSocialAuthIdentity();
  // refreshKey plays no part in this query; here it is handed to the weather alone.
  const { data: author, error: authorError } = useQuery(event.author_id, () =>
    loadEventAuthor(event.author_id),
  );
  const now = useNow('minute');
  // Turns false when the event is cancelled or has ended, not when it starts, so the weather stays
  // on the page during the race. The minute clock takes it away later without a reload.
  const isAhead = event.status !== 'cancelled' && !eventHasEnded(event, now);
  // Takes a promise that is already running, and void marks that nobody waits for it. Without the
  // catch a failure would be an unhandled rejection and the rider would see nothing.
  const attempt = (work: Promise<void>) =>
    void work.catch((error: unknown) => onFailure(socialError(error)));
  // The key of EventBookmark joins the event id and the identity, so signing in or out, or another
  // event, mounts a new bookmark instead of keeping the state of the previous one. The weather
  // counts as approximate for every location precision but 'venue'.
  return (
    <>
      <EventHeading event={event} />
      <EventDateCard startsAt={startsAt} timezone={timezone} duration={minutes} />
      <PlaceButton event={event} />
      <EventChips event={event} />
      {author ? (
        <EventPersonRow
          rider={author}
          detail="Организатор выезда"
          onPress={() => router.push(`/rider/${author.id}`)}
        />
      ) : null}
      <ErrorText text={authorError ? socialReadError(authorError) : ''} />
      <EventParticipation event={event} onRefresh={onRefresh}>
        {isAhead ? (
          <EventWeather
            integrated
            location={eventLocation(event)}
            period={{ startsAt, durationMinutes: minutes }}
            timezone={timezone ?? undefined}
            approximate={event.location_precision !== 'venue'}
            refreshKey={refreshKey}
          />
        ) : null}
        <EventDescription text={event.description} />
      </EventParticipation>
      {organizer ? <Text style={TYPE.body}>{`Организатор: ${organizer}`}</Text> : null}
      <Card>
        <Text accessibilityRole="header" style={TYPE.title}>
          Официальная регистрация — отдельно
        </Text>
        <Text style={TYPE.caption}>
          «Поеду» сохранит гонку в ваших планах. Для участия зарегистрируйтесь у организатора.
        </Text>
        {event.official_url ? null : (
          <Text style={TYPE.caption}>Ссылку организатора автор пока не указал.</Text>
        )}
      </Card>
      <EventLinks event={event} onFailure={onFailure} />
      <View style={sheet.actions}>
        <Button
          title="Поделиться ссылкой"
          icon="share"
          kind="secondary"
          onPress={() => attempt(shareEvent(event))}
        />
        {identity === null ? (
          <Button title="Войти и участвовать" onPress={() => attempt(openSignIn(event.id))} />
        ) : null}
        <EventBookmark key={`${event.id} ${identity}`} eventId={event.id} />
      </View>
    </>
  );
}

/**
 * Shows where the race is and opens it on the map. Without a public point the card still names the
 * place, but it can't be pressed, has no hint and says that the point is yet to be settled.
 */
function PlaceButton({ event }: { event: SocialEvent }) {
  // The town may be empty, and then its line is left out.
  const [place, town] = placeLines(event);
  const isPlaced = hasPublicPoint(event);
  // Every precision but 'venue' is worded as an area, so a rough point isn't presented as the
  // exact place.
  const isVenue = event.location_precision === 'venue';
  const onMap = isVenue ? 'На карте ↗' : 'Район на карте ↗';
  return (
    <Tap
      accessibilityLabel={place}
      accessibilityHint={isPlaced ? onMap : undefined}
      disabled={!isPlaced}
      onPress={() => {
        // Runs before the tab opens: filters left from an earlier search could keep this event off
        // the map. The new filters hold nothing but the period, so other choices the rider made
        // there are dropped too.
        useEventFilters.setState({ filters: { period: 'all' }, scope: 'all' });
        openTab({ pathname: '/(tabs)/map', params: { eventId: event.id } });
      }}
      style={({ pressed }) => pressed && { opacity: OPACITY.pressed }}
    >
      <Card style={sheet.place}>
        <Icon name="place" color={COLORS.accent} />
        <View style={sheet.texts}>
          <Text style={TYPE.title}>{place}</Text>
          {town ? <Text style={TYPE.caption}>{town}</Text> : null}
          <Text style={[TYPE.strong, isPlaced && { color: COLORS.accent }]}>
            {isPlaced ? onMap : 'Точка на карте уточняется'}
          </Text>
        </View>
      </Card>
    </Tap>
  );
}

/**
 * The texts take the width left beside the icon, so a long place name wraps instead of running out
 * of the card.
 */
const sheet = StyleSheet.create({
  place: { flexDirection: 'row' },
  texts: { flex: 1, gap: 2 },
  actions: { gap: SPACE.s },
});
