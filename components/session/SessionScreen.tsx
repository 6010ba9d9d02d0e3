/*
 * Turns the ride id of the route into one of four views, chosen by the status that useRideDetails
 * reports. A loaded ride goes to RideResult, which brings its own layout, while the other states
 * are put into ResultPage here. The same retry serves the loaded result and the failure message.
 */
import { useLocalSearchParams } from 'expo-router';

import { EmptyState, ErrorState } from '@/components/ui/StateMessage';

import { ResultBar, ResultPage } from './ResultPage';
import { RideResult } from './RideResult';
import { SessionSkeleton } from './SessionSkeleton';
import { useRideDetails } from './useRideDetails';

/** The result of one ride of the signed-in rider. */
export function SessionScreen() {
  const { id } = useLocalSearchParams<{ id?: string }>();
  const { details, retry } = useRideDetails(id);
  switch (details.status) {
    case 'loaded':
      // Keyed by the session's id, so that another ride mounts a new RideResult instead of
      // inheriting the state of the one before.
      return <RideResult key={details.session.id} details={details} onRetry={retry} />;
    case 'loading':
      return (
        <ResultPage>
          <SessionSkeleton />
        </ResultPage>
      );
    case 'failed':
      return (
        <ResultPage>
          <ResultBar />
          <ErrorState
            title="Не удалось загрузить заезд"
            text="Проверьте сеть и повторите."
            onRetry={retry}
          />
        </ResultPage>
      );
    case 'missing':
      return (
        <ResultPage>
          <ResultBar />
          <EmptyState
            icon="route"
            title="Заезд не найден"
            text="Его могли удалить, или он записан в другом аккаунте."
          />
        </ResultPage>
      );
  }
}
