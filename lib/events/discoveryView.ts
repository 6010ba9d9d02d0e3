import { create } from 'zustand';

import { defaultDiscoveryFilters } from './discoveryFilters';
import type { DiscoveryFilters } from './discoveryItem';
import { homeAreaFilters, isDiscoveryAtHome, type EventHomeArea } from './homeArea';
import type { ViewScope } from './homeAreaRecord';

export interface DiscoveryView {
  filters: DiscoveryFilters;
  viewScope: ViewScope;
}

interface DiscoveryState extends DiscoveryView {
  /** Grows with each change that the rider makes. */
  edits: number;
  setFilters: (patch: Partial<DiscoveryFilters>) => void;
  /** Without a scope, the filters say by themselves where they look. */
  replaceFilters: (filters: DiscoveryFilters, scope?: ViewScope) => void;
  resetFilters: () => void;
  showNationalEvents: () => void;
}

let homeArea: EventHomeArea | null = null;

/** Says which view is the one at home. Only the home area's own state calls it. */
export function setDiscoveryHomeArea(area: EventHomeArea | null): void {
  homeArea = area;
}

function scopeOf(filters: DiscoveryFilters): ViewScope {
  if (filters.location === 'anywhere') return 'national';
  return isDiscoveryAtHome(filters, homeArea) ? 'home' : 'temporary';
}

const PLACE_FIELDS = ['location', 'area', 'origin', 'radiusKm', 'areaScope'] as const;
/** Whoever changes one of these has left the weekend that a notification led to. */
const WEEKEND_FIELDS = ['period', 'from', 'to', 'kind'] as const;

/** What the events tab looks at. */
export const useDiscoveryFilters = create<DiscoveryState>()((set, get) => {
  const edit = (filters: DiscoveryFilters, viewScope: ViewScope) =>
    set(({ edits }) => ({ filters, viewScope, edits: edits + 1 }));
  return {
    filters: defaultDiscoveryFilters(),
    viewScope: 'home',
    edits: 0,
    setFilters(patch) {
      const { filters, viewScope } = get();
      const leavesWeekend = WEEKEND_FIELDS.some((field) => field in patch);
      const next = { ...filters, ...(leavesWeekend && { weekendOnly: false }), ...patch };
      edit(next, PLACE_FIELDS.some((field) => field in patch) ? scopeOf(next) : viewScope);
    },
    replaceFilters: (filters, scope = scopeOf(filters)) => edit(filters, scope),
    resetFilters: () => edit(homeAreaFilters(homeArea), 'home'),
    showNationalEvents() {
      const anywhere = { location: 'anywhere', area: undefined, origin: undefined } as const;
      edit({ ...get().filters, ...anywhere }, 'national');
    },
  };
});

/** Changes the view on the app's own account: what the rider chose isn't touched by it. */
export function showDiscoveryView({ filters, viewScope }: DiscoveryView): void {
  useDiscoveryFilters.setState({ filters, viewScope });
}
