/*
 * Shows one guide's profile with photos, offered routes and coming trips, and leads on to a
 * program, a trip or a chat. One request brings all of it, and the sections below only render
 * their share. The id in the route is compared with the signed-in account, which decides between
 * the guide's own view, with status and cabinet, and a rider's view, with message and report.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { ReportSheet, type ReportTarget } from '@/components/safety/ReportSheet';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Section } from '@/components/ui/Section';
import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { guideDetail } from '@/lib/guides/api';
import { PREPARATION } from '@/lib/guides/difficulty';
import { priceLabel } from '@/lib/guides/pricing';
import type {
  GuideDetail,
  GuideProfileForm,
  GuideProgram,
  GuideRecord,
  TripSummary,
} from '@/lib/guides/records';
import { useRemote } from '@/lib/guides/useRemote';

import { PhotoCarousel } from './fields/PhotoCarousel';
import { CardButton } from './kit/CardButton';
import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';
import { ProfileStatus } from './ProfileStatus';

/** What riders read about a guide before they choose a route or a trip. */
export function GuideProfile() {
  const { id } = useLocalSearchParams<{ id: string }>();
  // Keyed by the id, so opening another guide starts with fresh state and a report begun for the
  // previous one does not carry over.
  return (
    <GuideGate title="Гид">{(account) => <Profile key={id} account={account} id={id} />}</GuideGate>
  );
}

/**
 * Narrows the answer to a full record by the presence of a state, which ProfileStatus needs. Being
 * the owner is not enough for the type, hence both checks where it is used.
 */
const isOwnRecord = (guide: GuideDetail): guide is GuideDetail & GuideRecord => !!guide.state;

function Profile({ account, id }: { account: string; id: string }) {
  const router = useRouter();
  const { data: guide, error, loading, refresh } = useRemote(() => guideDetail(id), [id]);
  // Doubles as the open flag of the report sheet: null means nothing is being reported, and
  // closing the sheet sets it back.
  const [reported, setReported] = useState<ReportTarget | null>(null);
  // Needs no loaded data, as guides are addressed by their account id. The cabinet button is
  // therefore there for the owner even while the profile is loading, has failed or has never been
  // published.
  const isOwn = id === account;
  return (
    <GuidePage refresh={() => void refresh()} loading={loading}>
      <Feedback loading={loading && !guide} error={error} retry={() => void refresh()} />
      {guide && isOwn && isOwnRecord(guide) ? <ProfileStatus guide={guide} /> : null}
      {guide && !guide.data ? <Text style={TYPE.caption}>Анкета ещё не опубликована.</Text> : null}
      {guide?.data ? (
        <>
          <About profile={guide.data} />
          <Routes programs={guide.programs} />
          <Trips trips={guide.trips} />
          <Text style={TYPE.caption}>Стоимость и условия указывает гид. Оплата напрямую гиду.</Text>
          {isOwn ? null : (
            <>
              <Button
                title="Написать гиду"
                icon="messages"
                onPress={() => router.push({ pathname: '/messages/new', params: { peer: id } })}
              />
              <Action
                title="Пожаловаться на анкету"
                onPress={() => setReported({ type: 'guide_profile', id, label: 'Анкета гида' })}
              />
            </>
          )}
        </>
      ) : null}
      {isOwn ? (
        <Button
          title="Кабинет гида"
          kind="secondary"
          onPress={() => router.push({ pathname: '/guides/manage', params: { section: 'guide' } })}
        />
      ) : null}
      <ReportSheet owner={account} target={reported} onClose={() => setReported(null)} />
    </GuidePage>
  );
}

/**
 * The carousel is keyed by the joined photo paths, so it starts anew when a photo is added,
 * removed or moved, and keeps its place when a refresh brings the same ones.
 */
function About({ profile }: { profile: GuideProfileForm }) {
  const { photos, title, areas, description, experience } = profile;
  return (
    <>
      <PhotoCarousel key={photos.join()} paths={photos} />
      <Text accessibilityRole="header" style={TYPE.screen}>
        {title}
      </Text>
      <Text style={TYPE.caption}>{areas.map(({ label }) => label).join(' · ')}</Text>
      <Text style={TYPE.body}>{description}</Text>
      <Card>
        <Text style={TYPE.title}>Опыт</Text>
        <Text style={TYPE.body}>{experience}</Text>
      </Card>
    </>
  );
}

function Routes({ programs }: { programs: readonly GuideProgram[] }) {
  const router = useRouter();
  // Both conditions must hold: a program that is published but suspended is left out just like an
  // unpublished one. The empty text depends on this filtered list, so a guide whose programs are
  // all suspended gets it too.
  const offered = programs.filter(({ published, suspended }) => published && !suspended);
  return (
    <Section title="Маршруты и цены">
      <Text style={TYPE.caption}>Выберите маршрут и предложите удобную дату.</Text>
      {offered.map(({ id, data }) => (
        <CardButton
          key={id}
          title={data.title}
          onPress={() => router.push(`/guides/program/${id}`)}
        >
          <Text style={sheet.link}>{priceLabel(data)}</Text>
          <Text style={TYPE.caption}>
            {PREPARATION[data.difficulty]} · {data.days} дн. · до {data.max_party} человек
          </Text>
          <Text style={sheet.link}>Выбрать дату →</Text>
        </CardButton>
      ))}
      {offered.length === 0 ? (
        <Text style={TYPE.caption}>
          Маршруты пока не добавлены. Уточните варианты у гида в чате.
        </Text>
      ) : null}
    </Section>
  );
}

/**
 * The date is shown in the trip's own time zone, not the phone's: a start at 22:00 UTC in a UTC+3
 * zone reads as the next day. Free places are capacity minus used, held at zero: 8 and 3 give 5 of
 * 8, while 8 and 9 give 0 of 8. When recruiting is off the count is not shown, whatever places are
 * left.
 */
function Trips({ trips }: { trips: readonly TripSummary[] }) {
  const router = useRouter();
  return (
    <Section title="Ближайшие туры">
      {trips.map((trip) => (
        <CardButton
          key={trip.id}
          title={trip.title}
          onPress={() => router.push(`/guides/trip/${trip.id}`)}
        >
          <Text style={TYPE.body}>
            {new Date(trip.starts_at).toLocaleDateString('ru-RU', { timeZone: trip.timezone })}
          </Text>
          <Text style={sheet.link}>{priceLabel(trip.terms)}</Text>
          <Text style={TYPE.caption}>
            {trip.recruiting
              ? `Свободно ${Math.max(0, trip.capacity - trip.used)} из ${trip.capacity}`
              : 'Набор закрыт'}
          </Text>
        </CardButton>
      ))}
      {trips.length === 0 ? (
        <Text style={TYPE.caption}>Ближайшие даты пока не опубликованы.</Text>
      ) : null}
    </Section>
  );
}

/**
 * The accent text used for prices and for the line that invites to choose a date. The whole card
 * is what gets pressed, not this text.
 */
const sheet = StyleSheet.create({ link: { ...TYPE.strong, color: COLORS.accent } });
