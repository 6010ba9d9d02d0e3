/*
 * Turns the dashboard data into a cabinet object, picks one of four views and hands it that object
 * with the callback that changes the view. The choice lives with the caller: `onChoose` reports it
 * and `chosen` brings it back.
 */
import { Segments } from '@/components/ui/Segments';
import { guideCabinet } from '@/lib/guides/cabinet';
import type { GuideDashboard } from '@/lib/guides/records';
import { useNow } from '@/lib/time/useNow';

import { CabinetOverview } from './CabinetOverview';
import { CabinetRequests } from './CabinetRequests';
import { CabinetRoutes } from './CabinetRoutes';
import { CabinetTrips } from './CabinetTrips';
import type { CabinetView } from './parts';

const VIEWS = {
  overview: CabinetOverview,
  routes: CabinetRoutes,
  trips: CabinetTrips,
  requests: CabinetRequests,
} as const;

/**
 * Two of the four views have a tab; with `trips` or `requests` open, the `overview` tab stays
 * marked.
 */
const TABS = { overview: 'Заявки и туры', routes: 'Маршруты и цены' } as const;

interface GuideCabinetProps {
  account: string;
  data: GuideDashboard;
  /** The part that the guide has chosen. */
  chosen?: CabinetView;
  onChoose: (view: CabinetView) => void;
}

/** What waits for the guide, and all that they offer. */
export function GuideCabinet({ account, data, chosen, onChoose }: GuideCabinetProps) {
  const cabinet = guideCabinet(account, data, useNow('minute'));
  // Until something is chosen, the default follows the data on each render: `routes` without
  // activity, `overview` with it.
  const view = chosen ?? (cabinet.hasActivity ? 'overview' : 'routes');
  const View = VIEWS[view];
  return (
    <>
      <Segments
        label="Кабинет гида"
        options={TABS}
        value={view === 'routes' ? 'routes' : 'overview'}
        onChange={onChoose}
      />
      <View cabinet={cabinet} onOpen={onChoose} />
    </>
  );
}
