/*
 * Shows a feed of listings under a search row, with chips for the filters in force and a filter
 * sheet that is loaded on first use. The filters belong to the caller: the search row, the chips,
 * the sheet and the reset button all go through setFilters, and the new object comes back as a
 * prop that drives both the paging hook and the list. With savedOnly the same feed is narrowed to
 * the owner's favourite ids, which also mark the saved cards in either mode. What stands in place
 * of an empty list depends on whether it is loading, has failed or truly holds nothing.
 */
import { lazy, Suspense, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { FilterChips } from '@/components/ui/FilterChips';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { Icon } from '@/components/ui/Icon';
import { IconButton } from '@/components/ui/IconButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { EmptyState } from '@/components/ui/StateMessage';
import { Tap } from '@/components/ui/Tap';
import { PAGE, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useSpokenValue } from '@/components/ui/useSpokenValue';
import {
  emptyListingFilters,
  listingFilterChips,
  type ListingFilters,
} from '@/lib/classifieds/listingFilters';
import { useListingFavorites } from '@/lib/classifieds/useListingFavorites';
import { usePagedListings } from '@/lib/classifieds/usePagedListings';
import { COLORS } from '@/lib/config/palette';

import { ListingCard } from './ListingCard';
import { ListingList } from './ListingList';
import { ListingSkeletons } from './ListingSkeletons';
import { QueryStatus } from './QueryStatus';

/** With the search for towns it is larger than the feed, which need not wait for it. */
const ListingFilterSheet = lazy(async () => {
  try {
    // The module exports the sheet by name, while lazy takes the component from default.
    return { default: (await import('./ListingFilterSheet')).ListingFilterSheet };
  } catch {
    return { default: FiltersOutOfReach };
  }
});

/** In a browser that has lost the network before it loaded the filters. */
function FiltersOutOfReach({ onClose }: { onClose: () => void }) {
  return (
    <FilterSheet title="Нет сети" onClose={onClose}>
      <ErrorText text="Подключитесь к сети и обновите страницу." />
    </FilterSheet>
  );
}

interface ListingFeedProps {
  owner: string;
  filters: ListingFilters;
  setFilters: (filters: ListingFilters) => void;
  savedOnly?: boolean;
}

/** Published listings, to search and filter. */
export function ListingFeed({ owner, filters, setFilters, savedOnly = false }: ListingFeedProps) {
  const favorites = useListingFavorites(owner);
  // A query alone counts as searching, and so does a single chip. This also decides which empty
  // message is shown.
  const isSearching = filters.query !== '' || listingFilterChips(filters).length > 0;
  const query = savedOnly ? { filters, favoriteIds: favorites.ids } : { filters };
  // The last argument is true for the plain feed alone: savedOnly, a query or a chip turns it off.
  const pages = usePagedListings(owner, query, !savedOnly && !isSearching);
  const { loading, failed, retry } = pages;
  // Having no items proves nothing while the favourites could not be read, so the saved feed must
  // not claim then that nothing was saved. The header offers to read them again.
  const isEmpty = !loading && !failed && !(savedOnly && favorites.error);
  // The list is keyed by the serialized filters. A change to them mounts a new list, which starts
  // at the top and forgets what the old one had reached.
  return (
    <>
      <FeedSearch filters={filters} setFilters={setFilters} />
      <ListingList
        key={JSON.stringify(filters)}
        pages={pages}
        renderCard={(item) => <ListingCard item={item} saved={favorites.ids.includes(item.id)} />}
        header={
          favorites.error ? (
            <Button
              title={`${favorites.error} Повторить`}
              kind="secondary"
              onPress={favorites.reload}
            />
          ) : null
        }
        empty={
          loading ? (
            <ListingSkeletons />
          ) : isEmpty ? (
            <NothingFound
              isSearching={isSearching}
              savedOnly={savedOnly}
              onReset={() => setFilters(emptyListingFilters)}
            />
          ) : (
            <QueryStatus loading={false} failed={failed} retry={retry} />
          )
        }
      />
    </>
  );
}

interface NothingFoundProps {
  isSearching: boolean;
  savedOnly: boolean;
  onReset: () => void;
}

function NothingFound({ isSearching, savedOnly, onReset }: NothingFoundProps) {
  // Searching is checked before savedOnly: saved listings that don't match a query call for a
  // reset, not for the advice to save something.
  if (isSearching) {
    return (
      <EmptyState
        icon="search"
        title="Ничего не найдено"
        action={{ title: 'Сбросить поиск и фильтры', onPress: onReset }}
      />
    );
  }
  return savedOnly ? (
    <EmptyState
      icon="heart"
      title="Пока нет избранных"
      text="Нажмите на сердце в карточке объявления, чтобы сохранить его здесь."
    />
  ) : (
    <EmptyState icon="tag" title="Пока нет объявлений" />
  );
}

type FeedSearchProps = Pick<ListingFeedProps, 'filters' | 'setFilters'>;

/** What the feed is narrowed to, and the way to change it. */
function FeedSearch({ filters, setFilters }: FeedSearchProps) {
  const [isOpen, setOpen] = useState(false);
  const { query } = filters;
  const chips = listingFilterChips(filters);
  // Joins what narrows the feed into one phrase: the query "шлем" and a chip "Клин" give "шлем,
  // Клин". Without a query, filter(Boolean) drops the empty string and no comma leads.
  const spoken = useSpokenValue(
    [query, ...chips.map(({ label }) => label)].filter(Boolean).join(', '),
  );
  // Suspense has no fallback, so after the first press nothing appears until the sheet has loaded.
  // The boundary surrounds the sheet alone, which keeps the search row and the list on screen
  // meanwhile.
  return (
    <View style={sheet.top}>
      <View style={sheet.row}>
        <Tap
          accessibilityLabel="Поиск объявлений"
          accessibilityHint="Открывает поиск и фильтры"
          {...spoken.props}
          onPress={() => setOpen(true)}
          style={sheet.search}
        >
          <Icon name="search" size={20} color={COLORS.textSecondary} />
          <Text numberOfLines={1} style={[sheet.query, !query && sheet.placeholder]}>
            {query || 'Найти товар или услугу'}
          </Text>
          <Icon name="filters" size={22} color={chips.length ? COLORS.accent : COLORS.text} />
          {spoken.text}
        </Tap>
        {query ? (
          <IconButton
            icon="close"
            label="Очистить поисковый запрос"
            onPress={() => setFilters({ ...filters, query: '' })}
          />
        ) : null}
      </View>
      <FilterChips chips={chips} onClear={(clear) => setFilters({ ...filters, ...clear })} />
      <Suspense>
        <OverlayPresence>
          {isOpen ? (
            <ListingFilterSheet
              filters={filters}
              onApply={(next) => {
                // Trimmed on applying, so that spaces can be typed between words. A query of
                // spaces alone becomes '' and does not count as searching.
                setFilters({ ...next, query: next.query.trim() });
                setOpen(false);
              }}
              onClose={() => setOpen(false)}
            />
          ) : null}
        </OverlayPresence>
      </Suspense>
    </View>
  );
}

const sheet = StyleSheet.create({
  top: { ...PAGE, gap: SPACE.m, paddingBottom: SPACE.m },
  row: { flexDirection: 'row', alignItems: 'center' },
  search: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  query: { ...TYPE.title, flex: 1, fontWeight: '400' },
  placeholder: { color: COLORS.textSecondary },
});
