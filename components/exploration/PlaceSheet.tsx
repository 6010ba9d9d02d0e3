/*
 * Shows a short sheet for one place with its visit state and opened share. It keeps no state: the
 * caller removes it on onClose and handles onDetails, which leads to the full progress. Both the
 * sheet itself and the lower button close it through the same callback.
 */
import { Text } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { TYPE } from '@/components/ui/tokens';
import { explorationFigure } from '@/lib/exploration/figures';
import type { ExplorationPlace, ExploredPlace } from '@/lib/exploration/records';

interface PlaceSheetProps {
  place: ExplorationPlace;
  /**
   * May be undefined for a place without progress; the subtitle then says not visited and works
   * out the share from 0.
   */
  progress: ExploredPlace | undefined;
  onClose: () => void;
  onDetails: () => void;
}

/** What a tapped place says over a map. */
export function PlaceSheet({ place, progress, onClose, onDetails }: PlaceSheetProps) {
  const visit = progress?.visited ? 'Посещено' : 'Ещё не посещено';
  return (
    <Sheet
      title={place.name}
      subtitle={`${visit} · открыто ${explorationFigure(progress?.percent ?? 0)}% территории`}
      maxHeight={70}
      onClose={onClose}
    >
      <Text style={TYPE.body}>
        Выбрано место на карте. Подробный прогресс и награды — в исследованиях.
      </Text>
      <Button
        title="Подробнее о месте →"
        accessibilityLabel={`Подробнее об исследовании: ${place.name}`}
        onPress={onDetails}
      />
      <Button
        title="Закрыть"
        accessibilityLabel="Закрыть карточку места"
        kind="secondary"
        onPress={onClose}
      />
    </Sheet>
  );
}
