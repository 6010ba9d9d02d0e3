/*
 * Lists what the search found, or explains why the list is empty. All data comes from the object
 * that useUnifiedSearch returns: the list draws its visibleRows, asks it for more at the end, and
 * changes its tab from the header. The header, empty state and footer are chosen from the same
 * object, so they change together with the rows. A tapped row goes straight to the caller through
 * onChoose. The source line for the town data is exported apart, since its position depends on the
 * layout of the screen.
 */
import type { ReactNode } from 'react';
import { FlatList, Keyboard, StyleSheet, Text, View } from 'react-native';

import { AbsentCategory } from '@/components/places/AbsentCategory';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/StateMessage';
import { Tap } from '@/components/ui/Tap';
import { SCREEN_EDGE, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { openUrl } from '@/lib/platform/links';
import { CITY_CANDIDATE_LIMIT } from '@/lib/search/cityIndex';
import { namedCategory } from '@/lib/search/documents';
import { isGeography, type RankedDocument } from '@/lib/search/searchDocument';

import { CONTEXTS, type SearchContext } from './searchContexts';
import { SearchResultRow } from './SearchResultRow';
import type { UnifiedSearch } from './useUnifiedSearch';

interface SearchResultsProps {
  search: UnifiedSearch;
  context: SearchContext;
  /** What the caller could not load. */
  error?: string;
  onChoose: (result: RankedDocument) => void;
  /**
   * When left out, the button that shows all events for the text isn't drawn.
   */
  onSearchEvents?: (text: string) => void;
  /** In landscape these two scroll with the results. */
  above?: ReactNode;
  below?: ReactNode;
}

export function SearchResults(props: SearchResultsProps) {
  const { search, context, onChoose, above, below } = props;
  const { searchable, results, visibleRows } = search;
  // The rows are only the first part of the results, so reaching the end calls showMore to
  // lengthen it. Keys must be unique across towns and documents, which share this list. The
  // "handled" setting lets the first tap on a row work while the keyboard is open, instead of only
  // closing it.
  return (
    <FlatList
      data={visibleRows}
      keyExtractor={({ key }) => key}
      renderItem={({ item }) => (
        <SearchResultRow result={item} context={context} onChoose={onChoose} />
      )}
      initialNumToRender={12}
      windowSize={7}
      onEndReached={search.showMore}
      onEndReachedThreshold={0.4}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      contentContainerStyle={sheet.list}
      style={sheet.scroll}
      ListHeaderComponent={
        <View style={sheet.header}>
          {above}
          {searchable && search.settled && search.tab === 'events' ? (
            <EventsHeader {...props} />
          ) : null}
        </View>
      }
      ListEmptyComponent={<NothingToShow {...props} />}
      ListFooterComponent={
        <>
          {searchable && results.length > 0 ? <Total search={search} /> : null}
          {below}
        </>
      }
    />
  );
}

/** On the events tab: all events for the text, and the way from two towns to the others. */
function EventsHeader({ search, error, onSearchEvents }: SearchResultsProps) {
  // The header is drawn only when the search has settled, so this text is the one the results
  // belong to.
  const { text, results, busy } = search;
  // Towns and regions are listed on this tab too, but don't count as events.
  const hasEvents = results.some((result) => !isGeography(result));
  // The button needs an event among the results. The sentence needs the opposite: no event, at
  // least one town or region to choose, and nothing still loading. With no results at all, the
  // empty state of the list speaks instead.
  return (
    <>
      {hasEvents && onSearchEvents ? (
        <Button
          kind="secondary"
          title={`Все события по запросу «${text}»`}
          accessibilityLabel="Показать события по запросу"
          onPress={() => {
            Keyboard.dismiss();
            // The text goes out as typed, not in a normalized form.
            onSearchEvents(text);
          }}
        />
      ) : null}
      {!busy && results.length > 0 && !hasEvents ? (
        <Text style={TYPE.body}>
          {`${error ? 'События временно недоступны.' : 'Событий по этим условиям нет.'} Выберите город или измените фильтры.`}
        </Text>
      ) : null}
      {results.some(isGeography) ? (
        <View style={sheet.group}>
          <Text style={TYPE.strong}>Города и регионы</Text>
          <Tap
            accessibilityLabel="Все города и регионы по запросу"
            onPress={() => search.selectTab('cities')}
            style={sheet.target}
          >
            <Text style={sheet.link}>Все ›</Text>
          </Tap>
        </View>
      ) : null}
    </>
  );
}

function emptyTitle({ search, error }: SearchResultsProps): string {
  // This test comes first, because an empty list proves nothing while results are still on their
  // way.
  if (search.busy) return 'Ищем совпадения';
  // With some data missing, the title must not claim that nothing exists.
  if (search.citiesFailed || error) return 'Нет совпадений в доступных данных';
  return search.tab === 'events' ? 'Событий по этим условиям нет' : 'Ничего не нашли';
}

function NothingToShow(props: SearchResultsProps) {
  // The typed text is renamed here, as text below is the message of the empty state.
  const { searchable, text: query, tab } = props.search;
  const looksForPlaces = searchable && (tab === 'all' || tab === 'places');
  // Text too short to search gets the invitation of the context, so emptyTitle is asked only about
  // a real search.
  const { title, text } = searchable
    ? { title: emptyTitle(props), text: 'Попробуйте другое название или добавьте регион.' }
    : CONTEXTS[props.context].invitation;
  return (
    <EmptyState icon="search" title={title} text={text}>
      {looksForPlaces ? <AbsentCategory category={namedCategory(query)} /> : null}
    </EmptyState>
  );
}

function Total({ search }: { search: UnifiedSearch }) {
  const { results, visibleRows, cityCount, showMore } = search;
  // When the town lookup has filled its limit, there may be more towns than it returned, so the
  // total is marked as a lower bound.
  const more = cityCount >= CITY_CANDIDATE_LIMIT ? '+' : '';
  // With 45 results and 30 visible rows the line says 45 and the button shows. One press raises
  // the row limit to 60, all 45 are visible, and the button goes.
  return (
    <View style={sheet.total}>
      <Text style={TYPE.caption}>{`Лучшие совпадения · ${results.length}${more}`}</Text>
      {visibleRows.length < results.length ? (
        <Button kind="secondary" title="Показать ещё" onPress={showMore} />
      ) : null}
    </View>
  );
}

/** The licence of the town data asks for this line. */
export function CitySourceLink() {
  // A link that can't be opened is ignored: the empty catch keeps the failure from becoming an
  // unhandled rejection.
  return (
    <Tap
      accessibilityRole="link"
      accessibilityLabel="Источник справочника городов GeoNames"
      onPress={() => void openUrl('https://www.geonames.org').catch(() => undefined)}
      style={sheet.source}
    >
      <Text style={TYPE.caption}>Города и регионы: GeoNames · CC BY 4.0</Text>
    </Tap>
  );
}

/**
 * flexGrow in the list style stretches the content to the full height even when there are few rows
 * or none.
 */
const sheet = StyleSheet.create({
  scroll: { flex: 1 },
  list: { flexGrow: 1, gap: SPACE.s, paddingHorizontal: SCREEN_EDGE, paddingBottom: SPACE.m },
  header: { gap: SPACE.s },
  group: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  target: { minHeight: TARGET.least, minWidth: TARGET.least, justifyContent: 'center' },
  link: { ...TYPE.strong, color: COLORS.accent, textAlign: 'right' },
  total: { gap: SPACE.s, paddingVertical: SPACE.s, alignItems: 'center' },
  source: { minHeight: TARGET.least, alignItems: 'center', justifyContent: 'center' },
});
