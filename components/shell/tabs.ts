/*
 * Lists the tabs in the order in which they appear; both the navigator's screens and the tab bar
 * are built from it, joined by name.
 */
import type { IconName } from '@/components/ui/Icon';

export interface TabEntry {
  name: string;
  title: string;
  /** What assistive technologies read. */
  label: string;
  icon: IconName;
}

/**
 * The positions in the labels are written by hand, so they must follow each change of order or
 * count.
 */
export const TABS: readonly TabEntry[] = [
  { name: 'events', title: 'События', label: 'События, вкладка 1 из 5', icon: 'calendar' },
  { name: 'map', title: 'Карта', label: 'Карта, вкладка 2 из 5', icon: 'map' },
  { name: 'go', title: 'Заезд', label: 'Открыть заезд', icon: 'route' },
  { name: 'people', title: 'Райдеры', label: 'Райдеры, вкладка 4 из 5', icon: 'riders' },
  { name: 'classifieds', title: 'Объявления', label: 'Объявления, вкладка 5 из 5', icon: 'tag' },
];
