/*
 * Holds the state of the health import panel and the actions that change it. Gaining focus, or a
 * larger saved limit, rereads availability and the saved copies; button actions go through run,
 * which admits one at a time and turns a rejection into an error text. Every state change passes
 * through show, which drops it once the panel is out of focus or the account has changed, so a
 * late answer cannot land in another account's panel.
 */
import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';
import {
  clearImportedWorkouts,
  connectHealthImport,
  importHealthWorkouts,
  isHealthImportAvailable,
  isHealthImportConnected,
  listHealthWorkouts,
  listImportedWorkouts,
  type HealthImportResult,
} from '@/lib/health/healthImport';
import { periodRange, type Period } from '@/lib/health/period';
import type { HealthWorkout, HealthWorkoutSummary } from '@/lib/health/workouts';
import { wallTime } from '@/lib/platform/clock';

/**
 * Both the first size of each list and the step by which it grows.
 */
export const PAGE = 50;
/**
 * Ceiling for both lists: growing stops here, so a limit of 980 becomes 1000, not 1030.
 */
export const LONGEST_LIST = 1000;

/**
 * One text per action that run guards, plus open, which openAgain reports by itself. Reload does
 * the same work as open but has its own wording.
 */
const FAILED = {
  open: 'Не удалось открыть сохранённые тренировки. Повторите загрузку.',
  reload: 'Не удалось загрузить тренировки. Попробуйте позже.',
  connect:
    'Не удалось прочитать тренировки. Проверьте доступ к VELQ в приложении «Здоровье» и попробуйте ещё раз.',
  list: 'Не удалось загрузить тренировки. Проверьте даты периода и доступ к VELQ в «Здоровье».',
  more: 'Не удалось загрузить следующую страницу. Попробуйте ещё раз.',
  import:
    'Импорт прерван. Уже сохранённые тренировки доступны ниже. Завершите запись заезда, если она началась, и повторите импорт.',
  clear: 'Не удалось удалить копии. Попробуйте ещё раз.',
};

interface Listed {
  workouts: HealthWorkout[];
  hasMore: boolean;
  /**
   * The limit this page was asked with, kept beside the page because the workouts may be fewer.
   */
  limit: number;
}

interface State {
  isBusy: boolean;
  /** Null until the phone has answered. */
  isAvailable: boolean | null;
  isConnected: boolean;
  saved: HealthWorkoutSummary[];
  period: Period;
  /** What the health store holds in the period; null until it is asked. */
  listed: Listed | null;
  /** In the order in which they were ticked. */
  ticked: string[];
  /**
   * Outcome of the last import, emptied when the period changes or the copies are cleared.
   */
  results: HealthImportResult[];
  error: string;
}

/** What the import panel of one account shows and does. */
export function useHealthWorkouts(owner: string, epoch: number) {
  const isFocused = useIsFocused();
  // Refs, not state, because running async work must read the present value, not the one from the
  // render that started it.
  const isShown = useRef(false);
  const isRunning = useRef(false);
  const [savedLimit, setSavedLimit] = useState(PAGE);
  const [state, setState] = useState<State>(() => ({
    isBusy: false,
    isAvailable: null,
    isConnected: isHealthImportConnected(),
    saved: [],
    period: { days: 30 },
    listed: null,
    ticked: [],
    results: [],
    error: '',
  }));

  // Compares both identity and epoch with those the hook was given, so a change in either one
  // silences pending work.
  const isCurrent = () =>
    isShown.current && getSocialAuthIdentity() === owner && getSocialAuthEpoch() === epoch;
  const show = (change: Partial<State>) => {
    // Merges into the latest state, so changes from overlapping async steps touch only the fields
    // they name.
    if (isCurrent()) setState((before) => ({ ...before, ...change }));
  };

  const loadSaved = async () => {
    const saved = await listImportedWorkouts(savedLimit);
    // Copies that belong to another owner are dropped before they reach the state.
    show({ saved: saved.filter(({ ownerId }) => ownerId === owner) });
  };
  const open = async () => {
    const isAvailable = await isHealthImportAvailable();
    show({ isAvailable });
    // Where the import is unavailable, the saved copies are not read and the list stays as it was.
    if (isAvailable) await loadSaved();
  };
  const openAgain = useEffectEvent(() => {
    // An action that ended while the panel was hidden could not clear isBusy, since show dropped
    // that change. Reading the ref again on return brings the flag back in line.
    show({ isBusy: isRunning.current, isConnected: isHealthImportConnected() });
    open().catch(() => show({ error: FAILED.open }));
  });
  // Depends on savedLimit too, so showing more saved workouts reloads them through openAgain,
  // which as an effect event sees the new limit.
  useEffect(() => {
    if (!isFocused) return undefined;
    isShown.current = true;
    openAgain();
    return () => {
      isShown.current = false;
    };
  }, [isFocused, savedLimit]);

  /** One action at a time; what is pressed meanwhile is ignored. */
  const run = async (failure: string, work: () => Promise<void>) => {
    // The ref changes at once, whereas isBusy waits for a render; two quick presses are therefore
    // told apart here.
    if (isRunning.current || !isCurrent()) return;
    isRunning.current = true;
    show({ isBusy: true, error: '' });
    // The rejection is handled inside the await, so the two lines below run after failure as well
    // and the panel does not stay locked.
    await work().catch(() => show({ error: failure }));
    isRunning.current = false;
    show({ isBusy: false });
  };

  const list = async (limit: number) => {
    const page = await listHealthWorkouts(...periodRange(state.period, wallTime()), limit);
    // Ticks for workouts absent from the new page are removed, so nothing invisible stays
    // selected. With a and b ticked and only b listed, b remains.
    const ids = new Set(page.workouts.map(({ id }) => id));
    show({ listed: { ...page, limit }, ticked: state.ticked.filter((id) => ids.has(id)) });
  };

  return {
    ...state,
    savedLimit,
    reload: () => void run(FAILED.reload, open),
    connect: () =>
      void run(FAILED.connect, async () => {
        await connectHealthImport();
        // Set before listing, so a failed list leaves the panel connected, though with the connect
        // error shown.
        show({ isConnected: true });
        await list(PAGE);
      }),
    list: () => void run(FAILED.list, () => list(PAGE)),
    // Asks for the whole list again with a larger limit instead of appending: 50 shown leads to a
    // request for 100, which replaces the old page.
    listMore: (shown: number) =>
      void run(FAILED.more, () => list(Math.min(shown + PAGE, LONGEST_LIST))),
    // The old page, ticks and results belong to the previous period, so they go with it. Nothing
    // is fetched until list is called.
    choosePeriod: (period: Period) => show({ period, listed: null, ticked: [], results: [] }),
    tick: (id: string) => {
      const { ticked } = state;
      show({ ticked: ticked.includes(id) ? ticked.filter((one) => one !== id) : [...ticked, id] });
    },
    importTicked: () =>
      void run(FAILED.import, async () => {
        try {
          const results = await importHealthWorkouts(state.ticked);
          const failed = results.filter(({ status }) => status === 'failed');
          // Only failures stay ticked, ready for a retry: if b fails out of a, b and c, ticked
          // becomes [b].
          show({ results, ticked: failed.map(({ id }) => id) });
        } finally {
          // Runs even when the import throws, because some workouts may be stored by then. The
          // error still travels on to run.
          await loadSaved();
        }
      }),
    clear: () =>
      void run(FAILED.clear, async () => {
        await clearImportedWorkouts();
        show({ saved: [], results: [] });
      }),
    showMoreSaved: () => setSavedLimit(Math.min(savedLimit + PAGE, LONGEST_LIST)),
  };
}

export type HealthPanel = ReturnType<typeof useHealthWorkouts>;
