/*
 * Holds what the rider wants to see on the map and turns it into markers and chips. The mode,
 * together with `savedKind` in the mode "saved", picks one of five contexts, and patching, chips
 * and selection all go by the filters of that context. The event contexts pass through the
 * discovery helpers, the others through `buildMapItems`. The functions here return new intents and
 * leave the given one as it was, so a change takes hold only once it goes to `setIntent`.
 */
import { create } from 'zustand';

import { buildDiscoveryItems, itemIsPast } from '@/lib/events/discovery';
import {
  defaultDiscoveryFilters,
  DISCIPLINE_CHOICES,
  discoveryChips,
  kindChips,
} from '@/lib/events/discoveryFilters';
import type { DiscoveryFilters } from '@/lib/events/discoveryItem';
import { discoveryMapItems } from '@/lib/events/discoveryMarkers';
import type { SocialEvent } from '@/lib/events/event';
import { selectDiscoveryItems, type AttendanceRows } from '@/lib/events/selectDiscovery';
import { PLACE_CATEGORIES, type PlaceFilter } from '@/lib/places/place';
import type { Race } from '@/lib/races/race';
import { serverTime } from '@/lib/time/serverTime';

import { buildMapItems, resetMapFilters, type MapData } from './buildMapItems';
import type { MapItem } from './mapItems';

/** In the order of the choice. */
export const MAP_MODES = [
  { key: 'events', label: 'События' },
  { key: 'places', label: 'Места' },
  { key: 'people', label: 'Люди' },
  { key: 'saved', label: 'Сохранённое' },
] as const;

/**
 * Derived from the list above: a new mode there also needs a context of its own, or `mapContext`
 * no longer compiles.
 */
export type MapMode = (typeof MAP_MODES)[number]['key'];

/** What the filters belong to: each keeps its own while the rider looks at another. */
export type MapContext = 'events' | 'places' | 'people' | 'savedEvents' | 'savedPlaces';

/** Each context reads only what concerns it. */
export interface IntentFilters extends DiscoveryFilters {
  placeType: PlaceFilter;
  /**
   * `search` and `rider` each leave one marker category, `all` shows both.
   */
  people: 'all' | 'search' | 'rider';
}

/** What the rider wants to see on the map. */
export interface MapIntent {
  mode: MapMode;
  /** Which of the saved things the mode "saved" shows. */
  savedKind: 'events' | 'places';
  /**
   * Holds an entry for every context, since the active one is read without a fallback.
   */
  filters: Record<MapContext, IntentFilters>;
}

export function defaultIntentFilters(): IntentFilters {
  return { ...defaultDiscoveryFilters(), placeType: 'all', people: 'all' };
}

/**
 * Builds new filter objects on each call, so no two contexts or intents share one.
 */
export function defaultMapIntent(): MapIntent {
  return {
    mode: 'events',
    savedKind: 'events',
    filters: {
      events: defaultIntentFilters(),
      places: defaultIntentFilters(),
      people: defaultIntentFilters(),
      savedEvents: defaultIntentFilters(),
      savedPlaces: defaultIntentFilters(),
    },
  };
}

interface MapIntentState {
  intent: MapIntent;
  setIntent: (intent: MapIntent) => void;
}

/** Lasts while the app runs, for whoever is signed in. */
export const useMapIntent = create<MapIntentState>()((set) => ({
  intent: defaultMapIntent(),
  // Replaces the whole intent. Build the new one from the current one, or the filters of the other
  // contexts are lost.
  setIntent: (intent) => set({ intent }),
}));

/**
 * Outside the mode "saved" `savedKind` has no effect, but it stays in the intent and counts again
 * when the rider returns there.
 */
export function mapContext({ mode, savedKind }: MapIntent): MapContext {
  if (mode !== 'saved') return mode;
  return savedKind === 'events' ? 'savedEvents' : 'savedPlaces';
}

export const showsEvents = (context: MapContext) =>
  context === 'events' || context === 'savedEvents';

export function activeIntentFilters(intent: MapIntent): IntentFilters {
  return intent.filters[mapContext(intent)];
}

/** Changes the filters that are in force; those of the other contexts stay. */
export function patchIntentFilters(intent: MapIntent, patch: Partial<IntentFilters>): MapIntent {
  // The context comes from the intent passed in, so a change of mode has to be made first: with `{
  // ...intent, mode: 'places' }` the patch lands in the filters of the places.
  const context = mapContext(intent);
  return {
    ...intent,
    filters: { ...intent.filters, [context]: { ...intent.filters[context], ...patch } },
  };
}

/** The map never shows what is over. */
export function intentEventFilters(filters: IntentFilters): DiscoveryFilters {
  // Copying field by field leaves out `placeType` and `people`. Chips and markers both take their
  // event filters from here, so they agree that `past` means `upcoming`.
  const { kind, query, period, from, to, friends, discipline } = filters;
  return {
    ...defaultDiscoveryFilters(),
    kind,
    query,
    period: period === 'past' ? 'upcoming' : period,
    from,
    to,
    friends,
    discipline,
  };
}

export interface IntentChip {
  key: string;
  label: string;
  /** For `patchIntentFilters`: removes this filter. */
  clear: Partial<IntentFilters>;
}

export function intentChips(intent: MapIntent): IntentChip[] {
  const context = mapContext(intent);
  const filters = activeIntentFilters(intent);
  if (showsEvents(context)) {
    return [...kindChips(filters.kind), ...discoveryChips(intentEventFilters(filters))];
  }
  if (context === 'people') {
    if (filters.people === 'all') return [];
    const label = filters.people === 'search' ? 'Хотят кататься' : 'На карте сейчас';
    return [{ key: 'people', label, clear: { people: 'all' } }];
  }
  // What remains is places, saved or not. Type and discipline each give a chip unless they are
  // `all`, so with neither set the list is empty.
  const { placeType, discipline } = filters;
  const chips: IntentChip[] = [];
  if (placeType !== 'all') {
    const label = PLACE_CATEGORIES[placeType].shortLabel;
    chips.push({ key: 'placeType', label, clear: { placeType: 'all' } });
  }
  if (discipline !== 'all') {
    const label = DISCIPLINE_CHOICES[discipline];
    chips.push({ key: 'discipline', label, clear: { discipline: 'all' } });
  }
  return chips;
}

export interface MapIntentData extends MapData {
  /**
   * An absent list of races or events counts as empty.
   */
  races?: readonly Race[];
  events?: readonly SocialEvent[];
}

/** The markers that the intent asks for. */
export function selectMapIntentItems(
  data: MapIntentData,
  intent: MapIntent,
  attendance: AttendanceRows = {},
  now = new Date(serverTime()),
): MapItem[] {
  const context = mapContext(intent);
  const filters = activeIntentFilters(intent);
  if (showsEvents(context)) {
    // Besides what is over, this drops events that are neither published nor cancelled; races have
    // no such check. In the saved context an item also needs an attendance row with `saved` true,
    // so the default empty rows leave nothing there.
    const items = buildDiscoveryItems(data.races ?? [], data.events ?? []).filter(
      (item) =>
        !itemIsPast(item, now.getTime()) &&
        (item.source === 'race' || ['published', 'cancelled'].includes(item.event.status)) &&
        (context !== 'savedEvents' || attendance[item.key]?.saved === true),
    );
    // The same `now` serves here and in the filter above, so both steps judge by one moment.
    return discoveryMapItems(
      selectDiscoveryItems(items, intentEventFilters(filters), attendance, now.getTime()),
    );
  }
  // Outside the people context only places are switched on. Within it, `all` switches on both
  // searches and riders, while `search` and `rider` each switch the other one off.
  const { people, query, discipline, placeType } = filters;
  const isPeople = context === 'people';
  return buildMapItems(
    data,
    {
      ...resetMapFilters(),
      categories: {
        place: !isPeople,
        search: isPeople && people !== 'rider',
        rider: isPeople && people !== 'search',
      },
      query,
      discipline,
      placeType,
      savedPlacesOnly: context === 'savedPlaces',
    },
    now,
  );
}
