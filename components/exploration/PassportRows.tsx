/*
 * Provides the two kinds of rows in the passport's list, one for places and one for badges, on
 * shared styles so that both tabs look alike. A place row is a button that picks the place. A
 * badge row only informs, and its look depends on two facts: whether the badge is earned and
 * whether the server has confirmed the progress.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { badgeProgressLabel, badgeRequirementLabel } from '@/lib/exploration/badges';
import type { ExplorationBadge, ExplorationPlace } from '@/lib/exploration/records';

import { BadgeProgress } from './BadgeProgress';
import { OPEN_LAND, PICKED_PLACE } from './explorationColors';

interface PlaceRowProps {
  place: ExplorationPlace;
  isVisited: boolean;
  /**
   * Independent of isVisited: picking changes the border and the spoken state, a visit changes the
   * icon's colour and the caption.
   */
  isPicked: boolean;
  onPress: () => void;
}

export function PlaceRow({ place, isVisited, isPicked, onPress }: PlaceRowProps) {
  return (
    <Tap
      accessibilityLabel={`Показать на карте: ${place.name}`}
      accessibilityState={{ selected: isPicked }}
      aria-pressed={isPicked}
      onPress={onPress}
      style={[sheet.row, isPicked && sheet.picked]}
    >
      <View style={sheet.badge}>
        <Icon name="place" size={20} color={isVisited ? OPEN_LAND : COLORS.textSecondary} />
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.title}>{place.name}</Text>
        <Text style={TYPE.caption}>
          {isVisited ? 'Посещено' : 'Ещё впереди'} ·{' '}
          {place.kind === 'city' ? 'город' : 'населённый пункт'}
        </Text>
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
}

interface BadgeRowProps {
  badge: ExplorationBadge;
  /** The server has come to the same result. */
  isConfirmed: boolean;
}

export function BadgeRow({ badge, isConfirmed }: BadgeRowProps) {
  // Earned alone isn't enough. Earned and confirmed gives a check mark and no bar; earned but
  // unconfirmed keeps the trophy and the bar and says that it awaits confirmation; not earned
  // shows the progress text, confirmed or not.
  const isReceived = isConfirmed && badge.earned;
  return (
    <View style={sheet.row}>
      <View style={[sheet.badge, isReceived && sheet.received]}>
        <Icon
          name={isReceived ? 'check' : 'trophy'}
          size={20}
          color={isReceived ? COLORS.background : COLORS.textSecondary}
        />
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.title}>{badge.name}</Text>
        <Text style={[TYPE.strong, badge.earned && sheet.earned]}>
          {isReceived
            ? 'Получено'
            : badge.earned
              ? 'Ждёт подтверждения'
              : badgeProgressLabel(badge)}
        </Text>
        <Text style={TYPE.caption}>{badgeRequirementLabel(badge)}</Text>
        {isReceived ? null : <BadgeProgress badge={badge} />}
        {badge.historicalBoundary ? (
          <Text style={TYPE.caption}>Засчитано по прежним границам</Text>
        ) : null}
      </View>
    </View>
  );
}

/**
 * Each row has a border from the start, in the colour of its own surface. Picking only recolours
 * it, so the row doesn't grow by a point on each side and shift its content. The badge is a circle
 * because its radius of 20 is half of its 40 points.
 */
const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    minHeight: 64,
    padding: SPACE.m,
    marginBottom: SPACE.s,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surface,
    backgroundColor: COLORS.surface,
  },
  picked: { borderColor: PICKED_PLACE },
  badge: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  received: { backgroundColor: OPEN_LAND },
  earned: { color: OPEN_LAND },
  texts: { flex: 1, gap: SPACE.xs },
});
