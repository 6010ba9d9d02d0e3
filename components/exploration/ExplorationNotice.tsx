import { router } from 'expo-router';
import { StyleSheet, Text } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ExplorationState } from '@/lib/exploration/explorationStore';
import { squareKilometres } from '@/lib/exploration/figures';

import { useOwnExploration } from './useOwnExploration';

function stateText({ busy, status, snapshot, confirmed }: ExplorationState): string {
  if (busy) return status ? `${status}…` : 'Обрабатываем историю…';
  if (!snapshot) return 'Исследование пока недоступно';
  const state = confirmed ? 'Мои исследования' : 'Предварительно';
  return `${squareKilometres(snapshot.areaM2)} км² · ${state}`;
}

interface ExplorationNoticeProps {
  /** In the flow of the page, in place of lying over a map. */
  inline?: boolean;
  /** How far above the map's lower edge it lies. */
  bottom?: number;
  /** One line only. */
  compact?: boolean;
}

/** How far the exploration is, for a map that shows it. Opens the passport. */
export function ExplorationNotice({
  inline = false,
  bottom = 150,
  compact = false,
}: ExplorationNoticeProps) {
  const text = useOwnExploration(stateText) ?? 'Войдите для исследования карты';
  return (
    <Tap
      accessibilityLabel="Открыть паспорт исследователя"
      onPress={() => router.push('/exploration')}
      style={[sheet.notice, inline ? sheet.inline : [sheet.floating, { bottom }]]}
    >
      <Text maxFontSizeMultiplier={1.6} style={TYPE.strong}>
        {text} →
      </Text>
      {compact ? null : (
        <Text style={TYPE.caption}>Вблизи — территория · вдали — посещённые города</Text>
      )}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  notice: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  inline: { margin: SPACE.s },
  floating: { position: 'absolute', left: 12, right: 76 },
});
