/*
 * Puts together the result page of one ride from its details. The points are measured in slices
 * first, and those insights feed the speed figures, release the map and fill the charts; skeletons
 * stand in until then. The figures go on to the statistics, the charts and the share button alike,
 * so all three show the same speeds. The event field, share button and delete button depend on who
 * is signed in.
 */
import { StyleSheet, View } from 'react-native';

import { ExplorationResult } from '@/components/exploration/ExplorationResult';
import { safeBack } from '@/components/header/safeBack';
import { useLeadOn } from '@/components/header/useLeadOn';
import { HeartRateSummary } from '@/components/recording/HeartRateSummary';
import { ShareRideButton } from '@/components/share/ShareRideButton';
import { Button } from '@/components/ui/Button';
import { Notice, OfflineNote } from '@/components/ui/Notice';
import { SPACE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { rideResultSpeeds } from '@/lib/history/rideFigures';
import { measureInsights } from '@/lib/history/rideInsights';
import type { SessionDetails } from '@/lib/history/sessionDetails';
import { motorcycleName, ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { useRideReview } from '@/lib/review/useRideReview';
import { useAuthStore } from '@/lib/signIn/authStore';

import { AnimatedTrackMap, TrackMapSkeleton } from './AnimatedTrackMap';
import { DeleteSessionButton } from './DeleteSessionButton';
import { ResultBar, ResultColumns, ResultPage } from './ResultPage';
import { RideHeading, RideStorage } from './RideHeading';
import { RideInsights } from './RideInsights';
import { SessionEventField } from './SessionEventField';
import { InsightsSkeleton } from './SessionSkeleton';
import { SessionStats } from './SessionStats';
import { isTrackAway } from './useRideDetails';
import { useSliced } from './useSliced';

interface RideResultProps {
  details: SessionDetails;
  /** Reads the ride anew. */
  onRetry: () => void;
}

export function RideResult({ details, onRetry }: RideResultProps) {
  // `source` tells where the details came from; those from the cache bring a note that offers to
  // read the ride again.
  const { session: ride, points, source } = details;
  // Before the map: while that starts, nothing else gets on.
  const insights = useSliced(measureInsights, points);
  // Until the points are measured the second argument is undefined, so for a ride without stored
  // figures the maximum can appear a little after the rest.
  const speeds = rideResultSpeeds(ride, insights?.maxSpeed);
  const identity = useSocialAuthIdentity();
  const profile = useAuthStore((auth) => auth.profile);
  // Narrowed to the signed-in account before the search, so the share button can't name someone
  // else's motorcycle. The filtering stands outside the selector, which thereby returns the stored
  // list itself rather than a list built on each call.
  const motorcycle = ownMotorcycles(
    useAuthStore((auth) => auth.motorcycles),
    identity ?? null,
  ).find(({ id }) => id === ride.motorcycleId);
  const leadOn = useLeadOn();
  // Handed to the page as `onUse`, so the first touch or scroll calls off the pending review
  // request.
  const callOffReview = useRideReview(ride);
  // A track that is away is checked before the insights. Otherwise the map would claim that the
  // ride has too few points, although they are on the server. With fewer than two points the
  // charts are left out entirely, not shown as a skeleton. The rider's name is used only if the
  // profile belongs to the signed-in account and isn't empty; otherwise the share button gets
  // "Райдер".
  return (
    <ResultPage onUse={callOffReview}>
      <ResultColumns>
        <View style={sheet.figures}>
          <ResultBar>
            <RideHeading ride={ride} />
          </ResultBar>
          {ride.finishedAt ? <RideStorage ride={ride} /> : null}
          {source === 'cache' ? <OfflineNote onRetry={onRetry} /> : null}
          <SessionStats
            elapsed={ride.durationSec}
            distance={ride.distanceM}
            avgSpeed={speeds.average}
            maxSpeed={speeds.maximum}
          />
        </View>
        {isTrackAway(details) ? (
          <Notice
            icon="offline"
            tone="warning"
            text="Трек этого заезда хранится на сервере. Для него нужна сеть."
            action={{ title: 'Обновить', onPress: onRetry }}
          />
        ) : insights ? (
          <AnimatedTrackMap points={points} />
        ) : (
          <TrackMapSkeleton />
        )}
      </ResultColumns>
      <ExplorationResult activityId={`velq:${ride.id}`} />
      <SessionEventField session={ride} />
      {ride.ownerId ? <HeartRateSummary ownerId={ride.ownerId} sessionId={ride.id} /> : null}
      {points.length < 2 ? null : insights ? (
        <RideInsights insights={insights} avgSpeed={speeds.average} maxSpeed={speeds.maximum} />
      ) : (
        <InsightsSkeleton />
      )}
      {identity ? (
        <ShareRideButton
          session={ride}
          points={points}
          ownerId={identity}
          riderName={(profile?.id === identity && profile.name) || 'Райдер'}
          motorcycle={motorcycle && motorcycleName(motorcycle)}
          speeds={speeds}
        />
      ) : null}
      <DeleteSessionButton session={ride} onDeleted={() => leadOn(safeBack)} />
      <Button title="Готово" onPress={safeBack} />
    </ResultPage>
  );
}

const sheet = StyleSheet.create({ figures: { gap: SPACE.m } });
