/*
 * Shows the picked place in the passport's header: its name, whether it is visited, the opened
 * share, and the distance ridden against the distance needed. It decides nothing itself, since the
 * visited flag comes with the progress and the needed distance is only a text chosen by the kind
 * of place. Closing and the way to the badges are left to Passport.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Card } from '@/components/ui/Card';
import { IconButton } from '@/components/ui/IconButton';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { exploredKilometres, explorationFigure } from '@/lib/exploration/figures';
import type { ExplorationPlace, ExploredPlace } from '@/lib/exploration/records';

import { PICKED_PLACE } from './explorationColors';

/** How far one must ride inside a place for it to count as visited. */
const NEEDED = { village: '250 м', city: '1 км', region: '5 км' } as const;

interface PassportPlaceCardProps {
  place: ExplorationPlace;
  /**
   * Undefined for a place without recorded progress. It then reads as not visited, with the share
   * and the distance worked out from 0.
   */
  progress: ExploredPlace | undefined;
  onClose: () => void;
  onBadges: () => void;
}

/** The place that is picked on the passport's map. */
export function PassportPlaceCard({ place, progress, onClose, onBadges }: PassportPlaceCardProps) {
  const visit = progress?.visited ? 'Посещено' : 'Ещё впереди';
  return (
    <Card style={sheet.card}>
      <View style={sheet.head}>
        <View style={sheet.texts}>
          <Text style={TYPE.section}>{place.name}</Text>
          <Text style={TYPE.body}>
            {visit} · открыто {explorationFigure(progress?.percent ?? 0)}% территории
          </Text>
        </View>
        <IconButton icon="close" label="Вернуться к своей карте" onPress={onClose} />
      </View>
      <Text style={TYPE.caption}>
        {exploredKilometres(progress?.meters ?? 0)} км внутри границы · для посещения нужно{' '}
        {NEEDED[place.kind]}
      </Text>
      <Action
        title="Награды этого места →"
        accessibilityLabel={`Награды места: ${place.name}`}
        onPress={onBadges}
      />
    </Card>
  );
}

/**
 * The stripe has the colour of the place's boundary on the map, which ties the card to it. The
 * texts take the remaining width, so a long name wraps instead of pushing the close button out.
 */
const sheet = StyleSheet.create({
  card: { gap: SPACE.s, borderLeftWidth: 3, borderLeftColor: PICKED_PLACE },
  head: { flexDirection: 'row', gap: SPACE.s },
  texts: { flex: 1, gap: SPACE.xs },
});
