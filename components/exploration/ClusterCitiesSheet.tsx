/*
 * Lists the cities of a map cluster in a sheet and hands the id of a picked one to the caller. It
 * keeps no state of its own: the cities, the state of the reading and the ways to retry and close
 * come as props. The spinner or the error stands above the list, which is rendered in every state,
 * so cities that are already there can be picked meanwhile.
 */
import { ActivityIndicator, FlatList, StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { ListRow } from '@/components/ui/ListRow';
import { Sheet } from '@/components/ui/Sheet';
import { SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ClusterCity } from '@/lib/exploration/clusterCities';

interface ClusterCitiesSheetProps {
  cities: ClusterCity[];
  /**
   * 'running' shows the spinner and 'failed' the error with its retry button; 'done' leaves the
   * list alone.
   */
  reading: 'running' | 'failed' | 'done';
  retry: () => void;
  close: () => void;
  /**
   * A pick doesn't close the sheet by itself; that is up to the caller.
   */
  onPick: (placeId: string) => void;
}

/** The visited cities that lie too close together on the map. */
export function ClusterCitiesSheet(props: ClusterCitiesSheetProps) {
  const { cities, reading, retry, close, onPick } = props;
  return (
    <Sheet
      title={`Посещённые города · ${cities.length}`}
      maxHeight={70}
      scroll={false}
      onClose={close}
      footer={
        <Button
          title="Закрыть"
          accessibilityLabel="Закрыть карточку места"
          kind="secondary"
          style={sheet.close}
          onPress={close}
        />
      }
    >
      {reading === 'running' ? (
        <ActivityIndicator
          accessibilityLabel="Загружаем города группы"
          color={COLORS.accent}
          style={sheet.state}
        />
      ) : null}
      {reading === 'failed' ? (
        <View style={sheet.state}>
          <ErrorText urgent text="Не удалось раскрыть группу городов." />
          <Button
            title="Повторить"
            accessibilityLabel="Повторить загрузку группы"
            icon="refresh"
            kind="secondary"
            onPress={retry}
          />
        </View>
      ) : null}
      <FlatList
        data={cities}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <ListRow icon="place" title={item.name} onPress={() => onPick(item.id)} />
        )}
        style={sheet.list}
      />
    </Sheet>
  );
}

/**
 * The list is no taller than its rows, but shrinks and scrolls when they don't fit under the
 * sheet's maximum height.
 */
const sheet = StyleSheet.create({
  state: { gap: SPACE.m, padding: SPACE.l },
  list: { flexGrow: 0, flexShrink: 1 },
  close: { flex: 1 },
});
