/*
 * Holds the state and commands of the form for a rider's own search. Starting it loads the search
 * from the server, and if there is none the device's position proposes a point. Edits change only
 * the store until a command sends them; its answer replaces the known search. Loads and commands
 * exclude each other: a load does nothing while a command is pending, and a command makes loads
 * already under way obsolete.
 */
import { createStore } from 'zustand/vanilla';

import { captureAccount } from '@/lib/account/accountGuard';
import { failureText, hasCode, RiderError } from '@/lib/backend/failureText';
import { isRefusedForGood } from '@/lib/backend/refusals';
import { socialError } from '@/lib/events/socialError';
import type { GeoPoint } from '@/lib/geo/coordinate';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { locateMap } from '@/lib/search/placeLookup';
import { serverTime } from '@/lib/time/serverTime';

import {
  activeRideSearch,
  getOwnRideSearch,
  mutateRideSearch,
  type RideSearch,
  type RideSearchAction,
  type RideSearchInput,
} from './rideSearches';

export interface RideSearchFormState {
  /** As last known of the server. */
  own: RideSearch | null;
  point: GeoPoint | null;
  audience: RideSearchInput['audience'];
  comment: string;
  /** The own search has been read. */
  loaded: boolean;
  /** A command is under way. */
  busy: boolean;
  /** A command was sent, and nobody knows what became of it. */
  unconfirmed: boolean;
  locating: boolean;
  error: string;
  notice: string;
  /**
   * Server time, renewed each second while the form is open, so that nextStep notices when the
   * search expires.
   */
  now: number;
}

/**
 * The arguments of mutateRideSearch in their order. The id is made once per command and goes out
 * again with a repeat; the revision is null when no search is known.
 */
type Command = [id: string, RideSearchAction, RideSearchInput, revision: number | null];

const DONE: Record<RideSearchAction, string> = {
  start: 'Вы на карте. Райдеры могут написать вам в личные сообщения.',
  edit: 'Вы на карте. Райдеры могут написать вам в личные сообщения.',
  extend: 'Поиск продлён на 2 часа.',
  stop: 'Поиск завершён. Ваша метка скрыта.',
};

const TOO_LONG = 'Поиск уже продлён надолго. Продлите его ещё раз позже.';

/** What the form's one button does now. */
export function nextStep(
  state: RideSearchFormState,
): 'repeat' | 'reload' | 'leave' | 'edit' | 'start' {
  // The order matters: an unknown outcome comes before all else, and edits are compared only with
  // a search that is loaded and still active. An expired one leads to 'start'.
  const { own, point, audience, comment } = state;
  if (state.unconfirmed) return 'repeat';
  if (!state.loaded) return 'reload';
  if (!own || !activeRideSearch(own, state.now)) return 'start';
  const isChanged =
    (point && (point.latitude !== own.latitude || point.longitude !== own.longitude)) ||
    audience !== own.audience ||
    comment !== own.comment;
  return isChanged ? 'edit' : 'leave';
}

/**
 * The form behind the rider's own search. A command whose outcome is unknown stays and is sent again
 * as it was; one that the server refuses is dropped, and what was typed stays.
 */
export function createRideSearchForm(ownerId: string) {
  const store = createStore<RideSearchFormState>(() => ({
    own: null,
    point: null,
    audience: 'everyone',
    comment: '',
    loaded: false,
    busy: false,
    unconfirmed: false,
    locating: false,
    error: '',
    notice: '',
    now: serverTime(),
  }));
  const { getState, setState } = store;
  const account = captureAccount(ownerId);
  let isOpen = false;
  // Number of the newest load; an answer that belongs to an older number is ignored.
  let latestLoad = 0;
  let isEdited = false;
  /** The rider chooses the place: the device's position no longer does. */
  let isPlaceTouched = false;
  // Set from the moment a command is sent until it succeeds or is refused, so it outlives a lost
  // answer.
  let pending: Command | null = null;

  const isCurrent = () => isOpen && account.isCurrent();

  const fill = (own: RideSearch) => {
    const { latitude, longitude, audience, comment } = own;
    isEdited = false;
    setState({ point: { latitude, longitude }, audience, comment });
  };

  /** The phone may ask for the permission first, and the return from that loads the search anew. */
  const locate = async () => {
    setState({ locating: true });
    const point = await locateMap().catch(() => null);
    // Asks whether the form is current, not whether the load is the newest: returning from the
    // permission dialog starts a newer load, and the position found must still count.
    if (!isCurrent()) return;
    setState({ locating: false });
    // While the position was sought, the rider may have chosen a place or a load may have filled
    // one in; neither is overwritten.
    if (isPlaceTouched || getState().point) return;
    if (point) setState({ point });
    else setState({ notice: 'Выберите место вручную — геопозиция недоступна.' });
  };

  const load = async (withPosition = false) => {
    if (getState().busy || pending) return;
    latestLoad += 1;
    const load = latestLoad;
    const isWanted = () => isCurrent() && load === latestLoad;
    try {
      const own = await getOwnRideSearch();
      if (!isWanted()) return;
      setState({ own, loaded: true, error: '' });
      // Once the rider has edited, a reload renews only the known search and leaves the form's
      // values alone.
      if (own && !isEdited) fill(own);
      if (!own && withPosition) await locate();
    } catch {
      if (!isWanted()) return;
      setState({ error: 'Не удалось проверить поиск. Проверьте подключение и повторите.' });
    }
  };

  /** Answers whether the own search has to be read again. */
  const fail = (error: unknown): boolean => {
    const isOutdated = hasCode(error, 'revision_conflict') || hasCode(error, 'search_expired');
    const isRefused = error instanceof RiderError || isRefusedForGood(error);
    // With any other failure the command may have acted, so it is kept for a repeat.
    if (isOutdated || isRefused) pending = null;
    if (isOutdated) {
      // Not loaded, the form offers 'reload' and run does nothing until the newer revision has
      // been read.
      setState({ loaded: false, notice: 'Обновляем поиск. Ваши изменения в форме сохранены.' });
    } else if (isRefused) {
      const text = failureText(error, [[['search_long_enough'], TOO_LONG]], null);
      setState({ error: text ?? socialError(error) });
    } else {
      setState({
        error: 'Не удалось подтвердить действие. Проверьте интернет и нажмите «Повторить».',
      });
    }
    return isOutdated;
  };

  const run = async (action: RideSearchAction) => {
    const { own, point, audience, comment, loaded, busy } = getState();
    if (busy || !point || !loaded) return;
    // A read begun before this command could bring back the state from before it; the new number
    // makes its answer void.
    latestLoad += 1;
    setState({ busy: true, locating: false, error: '', notice: '' });
    const isChange = action === 'start' || action === 'edit';
    // Extending or stopping sends the search as stored, so unsaved edits don't slip in; starting
    // and editing send the form.
    const input = own && !isChange ? own : { ...point, audience, comment };
    // A command still pending wins over the action asked for: after an unconfirmed 'extend',
    // run('edit') sends the same 'extend' again. The notice below therefore goes by what was sent.
    pending ??= [randomUuid(), action, input, own?.revision ?? null];
    const [, sent] = pending;
    let isOutdated = false;
    try {
      const changed = await mutateRideSearch(...pending);
      if (!isCurrent()) return;
      pending = null;
      setState({ own: changed, notice: DONE[sent] });
      // After 'extend' and 'stop' the form keeps what was typed, since none of it was sent.
      if (sent === 'start' || sent === 'edit') fill(changed);
    } catch (error) {
      if (!isCurrent()) return;
      isOutdated = fail(error);
    }
    setState({ busy: false, unconfirmed: pending !== null, now: serverTime() });
    // Only after busy is cleared, because load returns at once while a command is under way.
    if (isOutdated) await load();
  };

  return {
    store,
    load,
    run,
    /** Sends the unconfirmed command again, as it was. */
    repeat: async () => {
      if (pending) await run(pending[1]);
    },
    /** Shown from now on; answers the function that ends it. */
    start() {
      isOpen = true;
      void load(true);
      const tick = () => setState({ now: serverTime() });
      const stops = [
        every(1000, tick),
        subscribeAppActivity((activity) => {
          // The search may have changed or expired while the app was in the background. This load
          // doesn't seek the position; only the first one does.
          if (activity !== 'active') return;
          tick();
          void load();
        }),
      ];
      return () => {
        isOpen = false;
        for (const stop of stops) stop();
      };
    },
    touchPlace() {
      isPlaceTouched = true;
    },
    edit(changes: Partial<Pick<RideSearchFormState, 'point' | 'audience' | 'comment'>>) {
      isEdited = true;
      // A chosen point settles the place for good, so a position that arrives later is dropped,
      // and the notice asking for a choice goes.
      if (changes.point) {
        isPlaceTouched = true;
        setState({ notice: '' });
      }
      setState(changes);
    },
  };
}

export type RideSearchForm = ReturnType<typeof createRideSearchForm>;
