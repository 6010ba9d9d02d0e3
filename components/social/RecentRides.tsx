import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { formatFigure } from '@/components/profile/activityTexts';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { ListPanel } from '@/components/ui/ListRow';
import { Section } from '@/components/ui/Section';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import { formatRideDuration } from '@/lib/history/rideFigures';
import { activityDay } from '@/lib/social/activityTexts';
import {
  getRiderRides,
  type RideCursor,
  type RiderRide,
  type RiderRides,
  type VisibleRides,
} from '@/lib/social/riderActivity';

import { Feedback, Hidden, type ActivitySectionProps } from './ActivityFeedback';

/** A ride that comes again keeps its first place. */
function withPage(shown: VisibleRides, page: RiderRides): RiderRides {
  if (page.visibility === 'hidden') return page;
  const rides = new Map([...shown.items, ...page.items].map((ride) => [ride.id, ride]));
  return { ...page, items: [...rides.values()] };
}

/** A rider's latest rides: when and how far, but not where exactly. */
export function RecentRides({ owner, id }: ActivitySectionProps) {
  const { data, error, reload, replace } = useQuery(
    id,
    (signal) => getRiderRides(owner, id, undefined, { signal }),
    { anew: 'return' },
  );
  const { busy, run } = useOneAtATime();
  const [moreFailed, setMoreFailed] = useState(false);
  const loadMore = (shown: VisibleRides, next: RideCursor) =>
    run(async () => {
      setMoreFailed(false);
      try {
        replace(withPage(shown, await getRiderRides(owner, id, next)));
      } catch {
        setMoreFailed(true);
      }
    });

  if (!data || data.visibility === 'hidden') {
    return (
      <Section title="Последние поездки">
        {data ? (
          <Hidden label="Поездки скрыты" />
        ) : (
          <Feedback error={error} retry={() => void reload()} height={240} />
        )}
      </Section>
    );
  }
  const { items, next } = data;
  return (
    <Section title="Последние поездки">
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
      <ErrorText text={moreFailed ? 'Не удалось загрузить. Проверьте подключение.' : null} />
      {next ? (
        <Button
          title={busy ? 'Загрузка…' : 'Ещё поездки'}
          kind="secondary"
          busy={busy}
          onPress={() => void loadMore(data, next)}
        />
      ) : null}
    </Section>
  );
}

function RideRow({ ride }: { ride: RiderRide }) {
  const kind = ride.type === 'enduro' ? 'Эндуро' : 'Свободная поездка';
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
