import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { useCatalogs, type CatalogKind } from './catalogVersion';

/** Large or rarely changed: they wait for a quiet moment, and for each other. */
const DEFERRED_CATALOG_KINDS: readonly CatalogKind[] = ['places', 'motorcycles', 'maintenance'];
const DEFERRED_REFRESH_DELAY_MS = 5000;

/** Nobody needs it before the first screen is there. What has failed doesn't count as fresh. */
async function refresh(...kinds: CatalogKind[]): Promise<void> {
  const { refreshCatalogs } = await import('./refreshCatalogs');
  const { errors } = useCatalogs.getState();
  await refreshCatalogs(
    kinds.some((kind) => errors[kind]),
    kinds,
  );
}

/**
 * Keeps the catalogs current while the app is in front, also after a time without a network: races
 * at once, the others a little later and never during a ride.
 */
export function startCatalogRefresh(): () => void {
  let stopped = false;
  let refreshing = false;
  /** A plan made under an earlier number is void. */
  let plan = 0;
  let stopTimer = () => {};

  const isQuiet = () => {
    const { isRecording, isPaused } = useSessionStore.getState();
    return !stopped && getAppActivity() === 'active' && !isRecording && !isPaused;
  };
  const cancel = () => {
    plan += 1;
    stopTimer();
  };
  const refreshDeferred = async (planned: number) => {
    refreshing = true;
    for (const kind of DEFERRED_CATALOG_KINDS) {
      if (!isQuiet() || plan !== planned) break;
      await refresh(kind).catch(() => undefined);
    }
    refreshing = false;
    if (plan !== planned) schedule();
  };
  const schedule = () => {
    cancel();
    if (!isQuiet() || refreshing) return;
    const planned = plan;
    stopTimer = after(DEFERRED_REFRESH_DELAY_MS, () => void refreshDeferred(planned));
  };
  const comeToFront = () => {
    if (getAppActivity() !== 'active') {
      cancel();
      return;
    }
    refresh('races', 'race_locations').catch(() => undefined);
    schedule();
  };

  const stops = [
    subscribeAppActivity(comeToFront),
    subscribeNetworkReturn(comeToFront),
    useSessionStore.subscribe((ride, before) => {
      const isSame = ride.isRecording === before.isRecording && ride.isPaused === before.isPaused;
      if (!isSame) schedule();
    }),
  ];
  comeToFront();
  return () => {
    stopped = true;
    cancel();
    for (const stop of stops) stop();
  };
}
