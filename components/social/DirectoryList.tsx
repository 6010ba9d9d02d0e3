/*
 * Lists the riders of the directory page by page, with the clubs, the search and any errors above
 * them. `directory` owns the filters, the rows and the loading state, and `connections` serves the
 * pull to refresh and its own error card. Changes of the filters go to `directory`, while the
 * place goes to the parent, and the two are set together. A failure shows in one of two spots:
 * above the list if the first page failed, at its end if a later one did.
 */
import type { ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';

import { ClubStrip } from '@/components/clubs/ClubStrip';
import { ListEnd } from '@/components/ui/ListEnd';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { EmptyState, ErrorState } from '@/components/ui/StateMessage';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { countRiderFilters, EMPTY_RIDER_FILTERS } from '@/lib/social/directoryPages';
import type { Connections } from '@/lib/social/useConnections';
import type { RiderDirectory } from '@/lib/social/useRiderDirectory';

import { ConnectionsError } from './ConnectionsError';
import { DirectoryHeader } from './DirectoryHeader';
import { LoadingRiders } from './LoadingRiders';
import { PEOPLE_LIST } from './peopleList';
import type { PlaceChoice } from './RiderFilterSheet';
import { RiderIdentity } from './RiderIdentity';

interface DirectoryListProps {
  ownerId: string;
  directory: RiderDirectory;
  /** The point behind the filter by place. */
  place: PlaceChoice | null;
  /**
   * Called together with `directory.setFilters`, so the place kept by the parent matches the
   * filters in use.
   */
  onChangePlace: (place: PlaceChoice | null) => void;
  connections: Connections;
  onOpenRider: (id: string) => void;
  /**
   * Draws the end of a row from the rider's id alone, which spares this list from knowing how
   * friendships are stored.
   */
  renderFriendship: (riderId: string) => ReactNode;
}

/** All riders, by name, place and the way they ride. */
export function DirectoryList(props: DirectoryListProps) {
  // The account's own row is taken out below, at render time. A result that holds nobody else
  // therefore counts as empty and shows the empty state.
  const { ownerId, directory, connections, onOpenRider, renderFriendship } = props;
  const { filters, rows, loading, error, ready } = directory;

  // A name of spaces only is trimmed to nothing and doesn't count, so the button to reset isn't
  // offered for it.
  const isFiltered = !!filters.search.trim() || countRiderFilters(filters) > 0;
  // Clears the place as well as the filters; otherwise the sheet would open with a place that no
  // longer narrows anything.
  const showAll = () => {
    props.onChangePlace(null);
    directory.setFilters(EMPTY_RIDER_FILTERS);
  };
  // The header is passed as an element and not as an inline function. A new function on each
  // render would be a new component type to React, and the search field would be mounted again,
  // losing focus while the rider types.
  return (
    <FlatList
      {...PEOPLE_LIST}
      data={rows.filter(({ id }) => id !== ownerId)}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <View style={PAGE}>
          <RiderIdentity rider={item} onOpen={() => onOpenRider(item.id)}>
            {renderFriendship(item.id)}
          </RiderIdentity>
        </View>
      )}
      onEndReachedThreshold={0.5}
      onEndReached={directory.loadMore}
      refreshControl={
        <PullToRefresh
          refreshing={loading === 'refresh'}
          onRefresh={() => {
            // Pulling reloads riders and connections alike, but the spinner follows the riders
            // only; a failure of the connections shows in their own card.
            directory.refresh();
            void connections.refresh();
          }}
        />
      }
      ListHeaderComponent={
        <View style={sheet.header}>
          <ClubStrip owner={ownerId} />
          <DirectoryHeader
            filters={filters}
            choice={props.place}
            ready={ready}
            onChange={(next, place) => {
              // Both values come from one edit in the header and have to be stored in the same
              // handler.
              props.onChangePlace(place);
              directory.setFilters(next);
            }}
          />
          <ConnectionsError connections={connections} />
          {error?.offset === 0 ? (
            <ErrorState
              text={error.message}
              onRetry={directory.retry}
              retrying={loading === 'refresh'}
            />
          ) : null}
        </View>
      }
      ListEmptyComponent={
        error ? null : loading === 'idle' ? (
          <EmptyState
            icon="riders"
            title="Никого не нашли"
            text="Попробуйте другое имя или расширьте место поиска."
            action={
              isFiltered ? { title: 'Сбросить поиск и фильтры', onPress: showAll } : undefined
            }
          />
        ) : (
          <LoadingRiders />
        )
      }
      ListFooterComponent={<DirectoryEnd directory={directory} />}
    />
  );
}

/** The way on to further riders, also for those who don't scroll. */
function DirectoryEnd({ directory }: { directory: RiderDirectory }) {
  // The button at the end and the scroll both lead to `loadMore`; the button is disabled during
  // any load, not only that of a further page.
  const { more, error, loading } = directory;
  // An error at offset 0 belongs to the header. One at offset 40, say, shows here, and the button
  // then calls `retry` instead of `loadMore`.
  const failed = !!error && error.offset > 0;
  return (
    <ListEnd
      more={more}
      loading={loading === 'more'}
      disabled={loading !== 'idle'}
      error={failed ? error.message : null}
      accessibilityLabel="Показать ещё райдеров"
      onMore={failed ? directory.retry : directory.loadMore}
    />
  );
}

const sheet = StyleSheet.create({ header: { ...PAGE, gap: SPACE.m, paddingTop: SPACE.s } });
