/*
 * Describes a set of guide filters and the starting value with no area, no level and both switches
 * off.
 */
import type { Difficulty } from '@/lib/guides/records';
import type { PickedPlace } from '@/lib/search/pickedPlace';

export interface GuideFilters {
  /** Everywhere without one. */
  area: PickedPlace | null;
  level: Difficulty | '';
  rental: boolean;
  groups: boolean;
}

export const EMPTY_GUIDE_FILTERS: GuideFilters = {
  area: null,
  level: '',
  rental: false,
  groups: false,
};
