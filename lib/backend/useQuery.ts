import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { useSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import { patientQuery, type PatientQuery } from '@/lib/notifications/queryDeadline';
import { every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import { useIsSeen } from '@/lib/platform/useIsSeen';
import { useReopening } from '@/lib/platform/useReopening';

import { isRefusedForGood } from './refusals';

/** A promise, or a request that is shared with others: see `createScopedQueryCache`. */
type Answer<Data> = PromiseLike<Data> | PatientQuery<Data>;

interface QueryOptions<Data> {
  /** Reads again and again, as long as the screen is seen. */
  everyMs?: number;
  /** Reads only until there is an answer, and then on `reload`: for what a form begins with. */
  once?: boolean;
  /**
   * Begins with nothing at each opening of the screen; 'return' also shows nothing while the rider
   * is elsewhere, where the system may still draw the screen.
   */
  anew?: 'opening' | 'return';
  /** What is known already, shown until the first answer comes. */
  known?: () => Data | undefined;
}

interface Shown<Data> {
  /** The account and the key to which all of this belongs. */
  scope: string;
  isOpen: boolean;
  data: Data | undefined;
  error: unknown;
  isReloading: boolean;
}

export interface QueryState<Data> {
  /** Undefined while there is none. */
  data: Data | undefined;
  /** Why the latest read failed, for `failureText`; null when it didn't. Stays until the next one ends. */
  error: unknown;
  /** There are no data yet, and they are being read. */
  isLoading: boolean;
  /** `reload` runs over data that are shown: for the spinner of a list that is pulled down. */
  isRefreshing: boolean;
  /** The data are old, since they could not be read again: an `OfflineNote` says so. */
  isStale: boolean;
  /** Reads at once, whatever else runs. Ends when that is done; failures show in `error`. */
  reload: () => Promise<void>;
  /** Shows what a command has answered, in place of what was read before it. */
  replace: (data: Data) => void;
}

/**
 * What a screen shows of the server's data. It is read when the screen opens, when the rider comes
 * back to the app, when a push leads to the open screen and when the network returns; what was there
 * stays until the answer comes. The key names all that the query depends on: another key, like another account, begins with nothing.
 * Without a key there is nothing to read.
 *
 *     const club = useQuery(id, (signal) => getClub(id, signal), { everyMs: 15_000 });
 *     if (club.data) return <ClubPage club={club.data} onChange={club.reload} />;
 *     if (club.isLoading) return <SkeletonCards count={3} />;
 *     return <ErrorState text={clubError(club.error)} onRetry={club.reload} />;
 */
export function useQuery<Data>(
  key: string | null,
  query: (signal: AbortSignal, isReload: boolean) => Answer<Data>,
  { everyMs, once = false, anew, known }: QueryOptions<Data> = {},
): QueryState<Data> {
  const isAccountKnown = useSocialAuthIdentity() !== undefined;
  const epoch = useSocialAuthEpoch();
  const isFocused = useIsFocused();
  const isSeen = useIsSeen();
  const scope = JSON.stringify([epoch, key]);
  const isOpen = anew === 'return' ? isSeen : isFocused;
  const isWanted = isSeen && isAccountKnown && key !== null;

  const [shown, setShown] = useState<Shown<Data>>();
  // Changed while rendering, so that nothing of before is ever drawn.
  const isTurned = shown?.isOpen !== isOpen;
  if (shown?.scope !== scope || (isTurned && (anew === 'return' || (anew && isOpen)))) {
    setShown({ scope, isOpen, data: known?.(), error: null, isReloading: false });
  } else if (isTurned) {
    setShown({ ...shown, isOpen });
  }
  const { data, error = null, isReloading = false } = shown ?? {};

  const start = useEffectEvent((isReload: boolean) =>
    patientQuery<Data>((signal) => {
      const answer = query(signal, isReload);
      if (!('cancel' in answer)) return answer;
      signal.addEventListener('abort', answer.cancel);
      return answer.answer;
    }),
  );
  const isAnswered = useEffectEvent(() => data !== undefined && !error && !isReloading);
  const mayHelpToRepeat = useEffectEvent(() => !!error && !isRefusedForGood(error));
  const running = useRef<Reader & { scope: string }>(null);
  /** A command may answer when the screen has long gone on to another key. */
  const ownReader = () => (running.current?.scope === scope ? running.current : null);

  useEffect(() => {
    if (!isWanted) return undefined;
    const { read, drop, isReading } = createReader<Data>(
      (isReload) => start(isReload),
      (outcome) => setShown(within(scope, { ...outcome, isReloading: false })),
    );
    running.current = { scope, read, drop, isReading };
    if (!once || !isAnswered()) void read(false);

    const stops = [
      subscribeNetworkReturn(
        () => {
          if (isReading() || !isAnswered()) void read(true);
        },
        () => !isReading() && mayHelpToRepeat(),
      ),
      everyMs ? every(everyMs, () => void read(false)) : () => {},
    ];
    return () => {
      for (const stop of stops) stop();
      drop();
      running.current = null;
    };
  }, [scope, isWanted, everyMs, once]);
  useReopening(() => {
    if (!once) void ownReader()?.read(true);
  });

  return {
    data,
    error,
    isLoading: data === undefined && (isReloading || !error) && key !== null,
    isRefreshing: data !== undefined && isReloading,
    isStale: data !== undefined && !!error,
    async reload() {
      const reader = ownReader();
      if (!reader) return;
      setShown(within(scope, { isReloading: true }));
      await reader.read(true);
    },
    replace(next) {
      ownReader()?.drop();
      setShown(within(scope, { data: next, error: null, isReloading: false }));
    },
  };
}

/** A change of what is shown, unless that has become something else meanwhile. */
function within<Data>(scope: string, change: Partial<Shown<Data>>) {
  return (shown: Shown<Data> | undefined) =>
    shown?.scope === scope ? { ...shown, ...change } : shown;
}

interface Reader {
  /** Does nothing while another read runs, unless it is a reload: that takes its place. */
  read(isReload: boolean): Promise<void>;
  drop(): void;
  isReading(): boolean;
}

/** Only the newest read comes to an end. */
function createReader<Data>(
  start: (isReload: boolean) => PatientQuery<Data>,
  onEnd: (outcome: { data: Data; error: null } | { error: unknown }) => void,
): Reader {
  let running: PatientQuery<Data> | null = null;
  const drop = () => {
    running?.cancel();
    running = null;
  };
  return {
    drop,
    isReading: () => running !== null,
    async read(isReload) {
      if (running && !isReload) return;
      drop();
      const query = start(isReload);
      running = query;
      const arrive = (data: Data) => {
        if (running !== query) return;
        running = null;
        onEnd({ data, error: null });
      };
      try {
        arrive(await query.promise);
      } catch (error) {
        if (running !== query) return;
        onEnd({ error });
        // The rider has stopped waiting, not the request: a slow network may still bring the answer.
        query.answer.then(arrive, () => {
          if (running === query) running = null;
        });
      }
    },
  };
}
