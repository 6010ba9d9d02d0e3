/*
 * Lists a rider's latest rides page by page, or says that they are hidden. The first page comes
 * through the rider resource hook; each press on the button loads the page after the current
 * cursor with the same loader and merges it into what is shown. The cursor travels with the newest
 * page, and the button disappears once a page brings none. Row texts are built from the ride
 * alone, with no request per row.
 */
import { useCallback } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Icon } from '@/components/ui/Icon';
import { ListPanel } from '@/components/ui/ListRow';
import { Section } from '@/components/ui/Section';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatFigure, formatRideDuration } from '@/lib/history/rideFigures';
import { activityDay } from '@/lib/social/activityTexts';
import {
  getRiderRides,
  type RideCursor,
  type RiderRide,
  type RiderRides,
  type VisibleRides,
} from '@/lib/social/riderActivity';
import { useRiderResource } from '@/lib/social/useRiderResource';

import { Feedback, Hidden, type ActivitySectionProps } from './ActivityFeedback';

/** A ride that comes again keeps its first place. */
function withPage(shown: RiderRides, page: RiderRides): RiderRides {
  // Hidden wins over any merge: if the rider hid the rides between two pages, the rides already
  // shown go away too.
  if (page.visibility === 'hidden' || shown.visibility === 'hidden') return page;
  // A Map keeps the position of a key's first insertion but takes the last value. With a and b
  // shown and a page of b and c, the result is a, b, c, where b carries the page's newer data.
  // Unique ids also keep the row keys in Rides unique.
  const rides = new Map([...shown.items, ...page.items].map((ride) => [ride.id, ride]));
  // Everything but the items comes from the page, including the next cursor; keeping the old one
  // would ask for the same page again.
  return { ...page, items: [...rides.values()] };
}

/** A rider's latest rides: when and how far, but not where exactly. */
export function RecentRides({ owner, id }: ActivitySectionProps) {
  // The identity changes only with owner or id, so the hook gets a stable loader between renders.
  // Without a cursor it asks for the first page.
  const load = useCallback(
    (signal: AbortSignal, before?: RideCursor) => getRiderRides(owner, id, before, { signal }),
    [owner, id],
  );
  // Once data is there, the Feedback branch and its retry are gone; loading then only affects the
  // button for more rides.
  const { data, loading, error, run } = useRiderResource(owner, load);
  return (
    <Section title="Последние поездки">
      {!data ? (
        <Feedback error={error} retry={() => void run()} height={240} />
      ) : data.visibility === 'hidden' ? (
        <Hidden label="Поездки скрыты" />
      ) : (
        <Rides
          rides={data}
          loading={loading}
          onMore={(next) => void run((signal) => load(signal, next), withPage)}
        />
      )}
    </Section>
  );
}

/**
 * Takes the visible variant only: the caller has ruled out missing and hidden data, so items and
 * next can be read without a check.
 */
interface RidesProps {
  rides: VisibleRides;
  loading: boolean;
  onMore: (next: RideCursor) => void;
}

/**
 * An empty list and a cursor are judged apart, so the button can still appear under the empty text
 * if the server sends no rides but a next cursor.
 */
function Rides({ rides: { items, next }, loading, onMore }: RidesProps) {
  return (
    <>
      {items.length > 0 ? (
        <>
          <ListPanel>
            {items.map((ride) => (
              <RideRow key={ride.id} ride={ride} />
            ))}
          </ListPanel>
          <Text style={TYPE.caption}>Точный маршрут и точка старта скрыты.</Text>
        </>
      ) : (
        <Text style={sheet.empty}>Пока нет синхронизированных поездок.</Text>
      )}
      {next ? (
        <Button
          title={loading ? 'Загрузка…' : 'Ещё поездки'}
          kind="secondary"
          busy={loading}
          onPress={() => onMore(next)}
        />
      ) : null}
    </>
  );
}

function RideRow({ ride }: { ride: RiderRide }) {
  // Stands in as the headline when the area is empty, and a caption then says that the place is
  // unknown. Any type other than enduro reads as a free ride.
  const kind = ride.type === 'enduro' ? 'Эндуро' : 'Свободная поездка';
  // A null distance becomes a dash, while 0 still counts as a figure. Metres are divided first:
  // 12500 goes to formatFigure as 12.5. The row is one accessible element, so a screen reader
  // takes it as a whole.
  return (
    <View accessible style={sheet.row}>
      <Icon name="route" color={COLORS.textSecondary} />
      <View style={sheet.texts}>
        <View style={sheet.head}>
          <Text style={sheet.area}>{ride.area || kind}</Text>
          <Text style={sheet.distance}>
            {ride.distance_m === null ? '—' : `${formatFigure(ride.distance_m / 1000)} км`}
          </Text>
        </View>
        <Text style={TYPE.caption}>
          {activityDay(ride.started_at)} · {formatRideDuration(ride.duration_sec)}
        </Text>
        {ride.area ? null : <Text style={TYPE.caption}>Место не определено</Text>}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  empty: { ...TYPE.body, color: COLORS.textSecondary },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.l,
    backgroundColor: COLORS.surface,
  },
  texts: { flex: 1, gap: 2 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: SPACE.s },
  area: { ...TYPE.strong, flex: 1 },
  distance: { ...TYPE.title, ...TABULAR },
});
