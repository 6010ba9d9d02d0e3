/*
 * Turns the weekend parameters of the route into filters of the events tab. An effect waits for
 * focus, for the device's home state and, for a local weekend, for the home area. Then the
 * parameters are cleared, the filters and the view are set, the caller is told and the races are
 * read anew.
 */
import { useLocalSearchParams, useNavigation } from 'expo-router';
import { CommonActions, useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent } from 'react';

import { useDiscoveryFilters } from '@/lib/events/discoveryView';
import { returnToHomeArea } from '@/lib/events/homeAreaStore';
import { raceWeekend } from '@/lib/races/raceWeekend';

import { refreshRaces } from './refreshRaces';
import type { DiscoveryFeed } from './useDiscoveryFeed';

type WeekendParams = { weekendFrom?: string; weekendTo?: string; weekendScope?: string };

/** Shows the races of the weekend that a notification led to, once. */
export function useWeekendLink({ isHydrated, home }: DiscoveryFeed, onShow: () => void): void {
  const { weekendFrom, weekendTo, weekendScope } = useLocalSearchParams<WeekendParams>();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const isLocal = weekendScope === 'local';
  // Only 'local' can wait, and a home area that is already known ends the wait even while syncing
  // goes on.
  const waitsForHome = isLocal && !home.homeArea && home.syncing;
  const isWanted = isFocused && isHydrated && !waitsForHome && !!(weekendFrom || weekendTo);

  const show = useEffectEvent(() => {
    const weekend = raceWeekend(weekendFrom, weekendTo);
    // The router's own call misses a tab that has only just opened, and the weekend would come back
    // with each return to it.
    navigation.dispatch(
      CommonActions.setParams({
        weekendFrom: undefined,
        weekendTo: undefined,
        weekendScope: undefined,
      }),
    );
    // The parameters are gone by now, so dates that give no weekend are dropped and not tried
    // again.
    if (!weekend) return;
    const { setFilters, showNationalEvents } = useDiscoveryFilters.getState();
    setFilters({
      ...weekend,
      kind: 'race',
      period: 'dates',
      weekendOnly: true,
      discipline: isLocal ? home.weekendDiscipline : 'all',
      sort: 'date',
      query: '',
      friends: false,
      experience: undefined,
      pace: undefined,
    });
    if (isLocal) returnToHomeArea();
    else showNationalEvents();
    onShow();
    refreshRaces().catch(() => undefined);
  });
  // Clearing the parameters makes isWanted false, so the next run does nothing. As an effect
  // event, show reads the latest home and onShow without a change of them applying the link again.
  useEffect(() => {
    if (isWanted) show();
  }, [isWanted, weekendFrom, weekendTo]);
}
