/*
 * Keeps the state of a search and derives its results from it on each render. Typing changes text
 * at once, while query follows after a pause; results exist only when the two agree, so old rows
 * never stand under new text. Towns come from outside through citySource, whose callbacks fill or
 * fail the town list, and they are ranked together with the caller's documents. Typing or changing
 * the tab also returns the list to its first 30 rows.
 */
import { startTransition, useEffect, useState } from 'react';

import type { FoundCity } from '@/lib/search/cityIndex';
import { normalizeSearch } from '@/lib/search/normalize';
import { rankResults, type SearchTab } from '@/lib/search/ranking';
import { startPreparing } from '@/lib/search/score';
import type { RankedDocument, SearchDocument } from '@/lib/search/searchDocument';
import { useRetryOnline } from '@/lib/platform/networkReturn';

import { CONTEXTS, type SearchContext } from './searchContexts';

/** The search waits for a pause in typing. */
const PAUSE_MS = 180;
const ROWS_AT_ONCE = 30;
const CITIES_AMONG_EVENTS = 2;

/**
 * Counted after normalizing, so characters removed there don't help to reach two.
 */
const isSearchable = (text: string) => normalizeSearch(text).length >= 2;

interface UnifiedSearchInput {
  documents: readonly SearchDocument[];
  scopedEvents?: readonly SearchDocument[];
  context: SearchContext;
  initialQuery: string;
  origin?: [number, number];
  eventsLoading: boolean;
}

const isEvent = ({ kind }: SearchDocument) => kind === 'event' || kind === 'race';

function resultsOf(
  { documents, scopedEvents, context, origin }: UnifiedSearchInput,
  cities: FoundCity[],
  query: string,
  tab: SearchTab,
): RankedDocument[] {
  // In the events context the caller's filtered events replace all events and races among the
  // documents, while places stay.
  const searched =
    context === 'events' && scopedEvents
      ? [...documents.filter((document) => !isEvent(document)), ...scopedEvents]
      : documents;
  const ranked = rankResults([...searched, ...cities], query, tab, origin);
  const { accepts } = CONTEXTS[context];
  // Filtering comes after ranking and so keeps its order.
  if (accepts) return ranked.filter(accepts);
  if (tab !== 'events') return ranked;
  // Up to two best towns or regions lead the events tab, ranked apart so that no event can push
  // them down.
  return [...rankResults(cities, query, 'cities', origin).slice(0, CITIES_AMONG_EVENTS), ...ranked];
}

/** The state of the search screen: what is typed, what is found, what is still on its way. */
export function useUnifiedSearch(input: UnifiedSearchInput) {
  const { documents, context, initialQuery, eventsLoading } = input;
  const [text, setText] = useState(initialQuery);
  const [query, setQuery] = useState(initialQuery);
  const [tab, setTab] = useState(CONTEXTS[context].firstTab);
  const [cities, setCities] = useState<FoundCity[]>([]);
  // Starts as loading if the first query can be searched, so the first render doesn't claim that
  // nothing was found.
  const [citiesLoading, setCitiesLoading] = useState(() => isSearchable(initialQuery));
  const [citiesFailed, setCitiesFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  const [rows, setRows] = useState(ROWS_AT_ONCE);

  // Results are drawn as transitions: a rider who types on doesn't wait for them.
  useEffect(() => {
    // Each change of text clears the timer before it, so only the last text within 180 ms becomes
    // the query.
    const timer = setTimeout(() => startTransition(() => setQuery(text)), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);

  useEffect(() => startPreparing(documents), [documents]);

  const retryCities = () => {
    setCitiesFailed(false);
    setCitiesLoading(true);
    // The new number serves as a React key, which replaces the town source and makes it ask again.
    setAttempt(attempt + 1);
  };
  useRetryOnline(citiesFailed, retryCities);

  const searchable = isSearchable(text);
  const settled = text === query;
  const results = searchable && settled ? resultsOf(input, cities, query, tab) : [];
  const waitsForEvents = eventsLoading && (tab === 'all' || tab === 'events');

  // After typing, busy is true until the pause ends, then stays true while towns load. The places
  // tab ignores towns, so there it ends with the pause.
  return {
    text,
    tab,
    results,
    searchable,
    settled,
    busy: searchable && (!settled || (citiesLoading && tab !== 'places') || waitsForEvents),
    citiesFailed,
    cityCount: cities.length,
    visibleRows: results.slice(0, rows),

    type(next: string) {
      setText(next);
      // Towns of the previous text must go at once, or they would be ranked against the new one.
      setCities([]);
      setCitiesFailed(false);
      setCitiesLoading(isSearchable(next));
      setRows(ROWS_AT_ONCE);
    },
    selectTab(next: SearchTab) {
      setTab(next);
      setRows(ROWS_AT_ONCE);
    },
    showMore() {
      // With 45 results, 30 rows become 60 and later calls do nothing. Two calls in one render
      // both set 60, not 90.
      if (rows < results.length) setRows(rows + ROWS_AT_ONCE);
    },
    retryCities,

    /** Mount the source under this key: a new one tries again. */
    attempt,
    citySource: {
      query: searchable && settled ? query : '',
      // The three changes share one transition, so the towns and the end of loading appear
      // together.
      onResult(found: FoundCity[]) {
        startTransition(() => {
          setCities(found);
          setCitiesLoading(false);
          setCitiesFailed(false);
        });
      },
      onError() {
        setCitiesFailed(true);
        setCitiesLoading(false);
      },
    },
  };
}

export type UnifiedSearch = ReturnType<typeof useUnifiedSearch>;
