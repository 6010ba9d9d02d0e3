import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import type { AttendanceTarget } from '@/lib/events/attendance';
import { useAttendance } from '@/lib/events/useAttendance';
import { useEventQuery } from '@/lib/events/useEventQuery';
import { activeIntentFilters, mapContext, showsEvents, type MapIntent } from '@/lib/map/mapIntent';
import { RACES } from '@/lib/races/raceCatalog';

import type { MapSource } from './mapSource';

interface EventSource extends MapSource {
  /** How riders' events stand for the search, which finds them whatever the map shows. */
  search: { loading: boolean; error: string | null };
}

/** Races and riders' events. Who goes there is asked only when the rider's choice depends on it. */
export function useEventSource(intent: MapIntent): EventSource {
  const races = useCatalogs(() => RACES);
  const query = useEventQuery();
  const { allEvents: events, identity } = query;

  const context = mapContext(intent);
  const areWanted = showsEvents(context);
  const needsPlans =
    context === 'savedEvents' || (context === 'events' && activeIntentFilters(intent).friends);
  const targets: AttendanceTarget[] = [
    ...races.map(({ id }) => ({ kind: 'race', id }) as const),
    ...events.map(({ id }) => ({ kind: 'event', id }) as const),
  ];
  const plans = useAttendance(targets, needsPlans);
  const needsAccount = needsPlans && identity === null;
  const errors = [
    needsPlans && plans.error,
    needsAccount && 'Войдите в аккаунт для сохранённых событий и событий друзей.',
    areWanted && query.error,
  ];
  return {
    data: { races, events, attendance: plans.rows },
    loading: (areWanted && query.loading) || (needsPlans && plans.loading),
    error: errors.filter(Boolean).join(' ') || null,
    search: { loading: query.loading, error: query.error },
    reload() {
      if (areWanted) void query.load();
      if (needsPlans) void plans.load();
    },
  };
}
