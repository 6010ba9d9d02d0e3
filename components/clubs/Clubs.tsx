/*
 * Shows the searchable directory of clubs, with a switch to one's own clubs, filters and a button
 * to create a club. Search text, switch and filters together define a page loader, and a new
 * loader means a different list. The directory hook keeps the loaded clubs and fetches further
 * pages as the rider nears the end. Its loading and error states appear at the top or at the
 * bottom, depending on whether there are clubs to show.
 */
import { useRouter } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';

import { AccountGate } from '@/components/ui/AccountGate';
import { Choice } from '@/components/ui/Choice';
import { EmptyState } from '@/components/ui/StateMessage';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { searchClubs } from '@/lib/clubs/clubApi';
import { EMPTY_CLUB_FILTERS, type LoadClubPage } from '@/lib/clubs/clubDirectory';
import { useClubDirectory } from '@/lib/clubs/useClubDirectory';
import { after } from '@/lib/platform/clock';

import { ClubButton } from './ClubButton';
import { ClubDirectoryControls } from './ClubDirectoryControls';
import { clubList } from './clubList';
import { ClubRow } from './ClubRow';
import { ClubStatus } from './ClubStatus';

/**
 * How long the typing must rest before the text becomes a search.
 */
const TYPING_MS = 300;

/**
 * The key mounts a new directory for another account, so neither its search nor its filters carry
 * over.
 */
export function Clubs() {
  return (
    <AccountGate title="Клубы">
      {(owner) => <ClubDirectory key={owner} owner={owner} />}
    </AccountGate>
  );
}

function ClubDirectory({ owner }: { owner: string }) {
  const router = useRouter();
  const pageEnd = usePageEnd();
  // What the field shows at once, while query below follows after the pause and is what gets
  // searched.
  const [typed, setTyped] = useState('');
  const [query, setQuery] = useState('');
  /** Only the clubs that the rider belongs to, or may yet join. */
  const [isMine, setIsMine] = useState(false);
  const [filters, setFilters] = useState(EMPTY_CLUB_FILTERS);
  // Whatever after returns becomes the effect's cleanup, which React runs before the next
  // keystroke's effect and on unmount. That is how a newer text replaces the pending one: three
  // letters typed within 300 ms lead to one search, not three.
  useEffect(() => after(TYPING_MS, () => setQuery(typed)), [typed]);

  // Taken apart so that the loader depends on the two values. Applying filters that come out equal
  // makes a new object but not a new loader.
  const { place, discipline } = filters;
  // The offset comes from the caller and isn't a dependency: reaching a further page keeps the
  // loader, while a change of search, switch or filter replaces it.
  const loadPage = useCallback<LoadClubPage>(
    (offset, signal) => searchClubs(query, isMine, place, discipline, offset, { signal }),
    [query, isMine, place, discipline],
  );
  const directory = useClubDirectory(owner, loadPage);
  const { data: clubs, loading, loadingMore, error } = directory;

  // Decides where an error goes. With no clubs it stands in the header, where the list would
  // begin; with clubs loaded it moves to the footer, beside the page that failed, and the loaded
  // rows stay. It is never shown in both places.
  const isEmpty = clubs.length === 0;
  return (
    <FlatList
      style={clubList.screen}
      contentContainerStyle={[clubList.content, pageEnd]}
      data={clubs}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <ClubRow club={item} />}
      ItemSeparatorComponent={Gap}
      initialNumToRender={10}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      onEndReachedThreshold={0.5}
      onEndReached={directory.loadMore}
      ListHeaderComponent={
        <View style={clubList.header}>
          <Text accessibilityRole="header" style={TYPE.screen}>
            Найдите компанию
          </Text>
          <View accessibilityRole="radiogroup" style={sheet.choices}>
            <Choice label="Все клубы" selected={!isMine} onPress={() => setIsMine(false)} />
            <Choice label="Мои" selected={isMine} onPress={() => setIsMine(true)} />
          </View>
          <ClubDirectoryControls
            query={typed}
            onQueryChange={setTyped}
            filters={filters}
            onApply={setFilters}
          />
          <ClubButton primary onPress={() => router.push('/club/create')}>
            Создать клуб
          </ClubButton>
          <ClubStatus loading={loading} error={isEmpty ? error : ''} retry={directory.retry} />
        </View>
      }
      ListEmptyComponent={
        loading || error ? null : (
          <EmptyState
            icon="riders"
            title={isMine ? 'Ваших клубов пока нет.' : 'Клубы не найдены.'}
            text={isMine ? 'Найдите клуб или создайте свой.' : 'Измените название или фильтры.'}
          />
        )
      }
      ListFooterComponent={
        isEmpty ? null : <ClubStatus loading={loadingMore} error={error} retry={directory.retry} />
      }
      ListFooterComponentStyle={sheet.end}
    />
  );
}

/**
 * Kept outside the component so that its type stays the same; one created during render would be
 * mounted anew for each separator every time.
 */
const Gap = () => <View style={sheet.gap} />;

const sheet = StyleSheet.create({
  choices: { flexDirection: 'row', gap: SPACE.s },
  gap: { height: SPACE.m },
  end: { paddingTop: SPACE.m },
});
