/*
 * Turns the filters of the events feed and the rider's home area into short Russian labels. Parts
 * that don't apply come out empty and are dropped before joining, so no stray separators remain.
 */
import { areaName, LEVEL_LABELS, periodLabel, radiusLabel } from './discoveryFilters';
import type { DiscoveryFilters } from './discoveryItem';
import type { EventHomeArea } from './homeArea';

const DISCIPLINES = { all: 'Все дисциплины', mx: 'Мотокросс', enduro: 'Эндуро' };
const KINDS = { all: 'Гонки и выезды', race: 'Гонки', ride: 'Выезды' };

/** All that the feed is filtered by, in one line. */
export function filterSummary(filters: DiscoveryFilters): string {
  const { discipline, kind, friends, experience, pace, location } = filters;
  return [
    periodLabel(filters),
    DISCIPLINES[discipline],
    KINDS[kind],
    friends && 'Друзья едут',
    experience && LEVEL_LABELS[experience],
    pace,
    location === 'nearby' && radiusLabel(filters),
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Where the feed looks; nothing for the whole country. */
export function areaLabel(filters: DiscoveryFilters): string | undefined {
  const { location, origin, radiusKm } = filters;
  if (location === 'anywhere') return undefined;
  if (location === 'area') return areaName(filters);
  // Left for a search around a point, which may have no label of its own.
  return `${origin?.label || 'Выбранная точка'} · ${radiusKm} км`;
}

export function homeLabel(home: EventHomeArea | null): string {
  if (!home) return 'Выбрать место катания';
  // The set merges a city and a region of the same name into one, and a region's empty city is
  // dropped.
  return [...new Set([home.city, home.region])].filter(Boolean).join(' · ');
}
