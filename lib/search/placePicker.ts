import { createStore, type StoreApi } from 'zustand/vanilla';

import { ownWords } from '@/lib/backend/failureText';
import type { GeoPoint } from '@/lib/geo/coordinate';

import type { PickedPlace } from './pickedPlace';
import { locateMap, resolvePlace, searchPlace } from './placeLookup';

export interface PlacePickerState {
  /** Where the pin stands. */
  point: GeoPoint | null;
  /** The pin's place, once it has a name. */
  place: PickedPlace | null;
  /** Where the map is to look, anew with each object. */
  view: GeoPoint | null;
  busy: boolean;
  lookupError: string;
  saving: boolean;
  saveError: string;
}

interface PlacePicker {
  store: StoreApi<PlacePickerState>;
  choose(point: GeoPoint): Promise<void>;
  search(name: string): Promise<void>;
  locate(): Promise<void>;
  /** Shows a town without choosing it, unless the rider has found something by then. */
  lookAt(name: string): Promise<void>;
  confirm(save: (place: PickedPlace) => void | Promise<void>): Promise<void>;
  /** Whatever still runs is forgotten. */
  close(): void;
}

/**
 * What happens on the map where a place is picked; with `allowArea` also outside any town. Lookups
 * overlap when the rider taps again: each action takes a number, and only the answer of the latest
 * one counts.
 */
export function createPlacePicker(initial: PickedPlace | null, allowArea: boolean): PlacePicker {
  const store = createStore<PlacePickerState>(() => ({
    point: initial,
    place: initial,
    view: null,
    busy: false,
    lookupError: '',
    saving: false,
    saveError: '',
  }));
  let latest = 0;

  function begin(): () => boolean {
    latest += 1;
    const number = latest;
    return () => number === latest;
  }

  async function choose(point: GeoPoint): Promise<void> {
    if (store.getState().saving) return;
    const isCurrent = begin();
    store.setState({ point, place: null, busy: true, lookupError: '', saveError: '' });
    try {
      const place = await resolvePlace(point, allowArea);
      if (isCurrent()) store.setState({ place, busy: false });
    } catch (error) {
      if (!isCurrent()) return;
      const fallback = 'Не удалось определить место. Проверьте интернет и повторите.';
      store.setState({ lookupError: ownWords(error, fallback), busy: false });
    }
  }

  /** Finds a point, shows it, and hands it on. */
  async function find(
    lookup: () => Promise<GeoPoint>,
    fallback: string,
    goOn?: (point: GeoPoint) => Promise<void>,
  ): Promise<void> {
    const isCurrent = begin();
    store.setState({ busy: true, lookupError: '' });
    try {
      const point = await lookup();
      if (!isCurrent()) return;
      store.setState({ view: point });
      if (goOn) await goOn(point);
      else store.setState({ busy: false });
    } catch (error) {
      if (isCurrent()) store.setState({ lookupError: ownWords(error, fallback), busy: false });
    }
  }

  const isWorking = () => store.getState().busy || store.getState().saving;

  return {
    store,
    choose,
    async search(name) {
      if (isWorking()) return;
      store.setState({ point: null, place: null });
      await find(() => searchPlace(name), 'Поиск недоступен. Попробуйте позже.', choose);
    },
    async locate() {
      if (isWorking()) return;
      await find(locateMap, 'Не удалось получить геопозицию. Выберите точку вручную.');
    },
    async lookAt(name) {
      const town = await searchPlace(name).catch(() => null);
      const { view, point, busy } = store.getState();
      if (town && !view && !point && !busy) store.setState({ view: town });
    },
    async confirm(save) {
      const { place } = store.getState();
      if (!place || isWorking()) return;
      const isCurrent = begin();
      store.setState({ saving: true, saveError: '' });
      try {
        await save(place);
      } catch (error) {
        const fallback = 'Не удалось сохранить место. Повторите.';
        if (isCurrent()) store.setState({ saveError: ownWords(error, fallback) });
      }
      store.setState({ saving: false });
    },
    close() {
      begin();
    },
  };
}
