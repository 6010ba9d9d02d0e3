import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MapMode } from '@/lib/map/mapIntent';
import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { useSpokenValue } from '@/components/ui/useSpokenValue';

export interface ListState {
  mode: MapMode;
  /** In the visible area … */
  count: number;
  /** … and anywhere. */
  allMatchingCount: number;
  loading: boolean;
  error: string | null;
}

function titleOf({ loading, error, count }: ListState): string {
  if (loading) return 'Обновляем карту…';
  return error && count === 0 ? 'Объекты не загрузились' : `Список · ${count}`;
}

function hintOf({ loading, error, count, allMatchingCount, mode }: ListState): string {
  if (loading) return 'Ищем выбранные объекты';
  if (count > 0) return 'В видимой области';
  if (error) return 'Откройте список, чтобы повторить';
  if (allMatchingCount > 0) return 'Передвиньте карту или измените фильтры';
  return mode === 'saved' ? 'Нет сохранённого по этим условиям' : 'Попробуйте изменить фильтры';
}

interface MapListButtonProps {
  state: ListState;
  /** Without the hint. */
  compact: boolean;
  /** In landscape there is no height to spare. */
  low: boolean;
  onPress: () => void;
}

/** Says how much the map shows, and opens it as a list. */
export function MapListButton({ state, compact, low, onPress }: MapListButtonProps) {
  const spoken = useSpokenValue(`Объектов в этой области: ${state.count}`);
  return (
    <Tap
      accessibilityLabel="Показать список объектов на карте"
      {...spoken.props}
      onPress={onPress}
      style={[sheet.button, low && sheet.low]}
    >
      <View style={sheet.icon}>
        {state.loading ? (
          <ActivityIndicator size="small" color={COLORS.accent} />
        ) : (
          <Icon name="list" color={COLORS.accent} />
        )}
      </View>
      <View style={sheet.texts}>
        <Text maxFontSizeMultiplier={compact ? 1.6 : undefined} style={TYPE.title}>
          {titleOf(state)}
        </Text>
        {compact ? null : <Text style={TYPE.caption}>{hintOf(state)}</Text>}
      </View>
      <Icon name="collapse" size={20} color={COLORS.textSecondary} />
      {spoken.text}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  button: {
    ...MAP_CONTROL_STYLE,
    width: 'auto',
    height: 'auto',
    minHeight: 76,
    flexDirection: 'row',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    boxShadow: '0 4px 16px #0008',
  },
  low: { minHeight: 48 },
  icon: { width: 24 },
  texts: { flex: 1, minWidth: 0 },
});
