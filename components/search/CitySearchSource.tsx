import { useEffect, useEffectEvent } from 'react';

import { openCityDatabase } from '@/lib/search/cityDatabase';
import { searchCities, type FoundCity } from '@/lib/search/cityIndex';

const TIMEOUT_MS = 15_000;

interface CitySearchSourceProps {
  /** Empty for no search. */
  query: string;
  onResult: (cities: FoundCity[]) => void;
  /** An answer may still follow when the search only took too long. */
  onError: () => void;
}

/** Answers each new query with towns and regions. To try again after an error, mount a new one. */
export function CitySearchSource({ query, onResult, onError }: CitySearchSourceProps) {
  const deliver = useEffectEvent(onResult);
  const fail = useEffectEvent(onError);

  useEffect(() => {
    let isMounted = true;
    openCityDatabase().catch(() => {
      if (isMounted) fail();
    });
    return () => {
      isMounted = false;
    };
  }, []);

  useEffect(() => {
    if (!query) return;
    let isCurrent = true;
    const timer = setTimeout(() => fail(), TIMEOUT_MS);
    const settle = (report: () => void) => {
      if (!isCurrent) return;
      clearTimeout(timer);
      report();
    };
    openCityDatabase()
      .then((database) => searchCities(database, query))
      .then(
        (cities) => settle(() => deliver(cities)),
        () => settle(() => fail()),
      );
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [query]);

  return null;
}
