import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';

import { AccountGate } from '@/components/ui/AccountGate';
import { Choice } from '@/components/ui/Choice';
import { EmptyState } from '@/components/ui/StateMessage';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { createClubDirectory } from '@/lib/clubs/clubDirectory';
import { useIsSeen } from '@/lib/platform/useIsSeen';

import { ClubButton } from './ClubButton';
import { ClubDirectoryControls } from './ClubDirectoryControls';
import { clubList } from './clubList';
import { ClubRow } from './ClubRow';
import { ClubStatus } from './ClubStatus';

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
  const isSeen = useIsSeen();
  const [directory] = useState(() => createClubDirectory(owner));
  const { search, rows, loading, error } = useStore(directory.store);
  useEffect(() => (isSeen ? directory.start() : undefined), [directory, isSeen]);

  const isEmpty = rows.length === 0;
  return (
    <FlatList
      style={clubList.screen}
      contentContainerStyle={[clubList.content, pageEnd]}
      data={rows}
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
            <Choice
              label="Все клубы"
              selected={!search.mine}
              onPress={() => directory.change({ mine: false })}
            />
            <Choice
              label="Мои"
              selected={search.mine}
              onPress={() => directory.change({ mine: true })}
            />
          </View>
          <ClubDirectoryControls
            query={search.query}
            onQueryChange={directory.setQuery}
            filters={search}
            onApply={directory.change}
          />
          <ClubButton primary onPress={() => router.push('/club/create')}>
            Создать клуб
          </ClubButton>
          <ClubStatus
            loading={isEmpty && loading === 'refresh'}
            error={isEmpty ? (error?.message ?? '') : ''}
            retry={directory.retry}
          />
        </View>
      }
      ListEmptyComponent={
        loading || error ? null : (
          <EmptyState
            icon="riders"
            title={search.mine ? 'Ваших клубов пока нет.' : 'Клубы не найдены.'}
            text={
              search.mine ? 'Найдите клуб или создайте свой.' : 'Измените название или фильтры.'
            }
          />
        )
      }
      ListFooterComponent={
        isEmpty ? null : (
          <ClubStatus
            loading={loading === 'more'}
            error={error?.message ?? ''}
            retry={directory.retry}
          />
        )
      }
      ListFooterComponentStyle={sheet.end}
    />
  );
}

const Gap = () => <View style={sheet.gap} />;

const sheet = StyleSheet.create({
  choices: { flexDirection: 'row', gap: SPACE.s },
  gap: { height: SPACE.m },
  end: { paddingTop: SPACE.m },
});
