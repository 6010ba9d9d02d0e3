import type { IntentFilters } from '@/lib/map/mapIntent';

/** What the filters of each context are given. */
export interface FilterProps {
  filters: IntentFilters;
  onChange: (patch: Partial<IntentFilters>) => void;
}
