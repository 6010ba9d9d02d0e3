/*
 * Draws the top card of the passport: a map area of fixed height, and below it the explored area
 * and the number of visited cities. It receives the map as a finished node and fills the space
 * with NoMap when that is null. Missing figures become dashes, so the card keeps its shape before,
 * during and after loading. Below the figures, a spinner row or a note on preliminary progress may
 * follow.
 */
import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { Icon } from '@/components/ui/Icon';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { squareKilometres } from '@/lib/exploration/figures';
import type { ExplorationSnapshot } from '@/lib/exploration/records';

import { OPEN_LAND } from './explorationColors';

interface PassportHeroProps {
  snapshot: ExplorationSnapshot | null;
  /** Null while the places aren't known. */
  visitedCities: number | null;
  /**
   * Has an effect only together with a snapshot, since without one there is no progress to call
   * preliminary.
   */
  isConfirmed: boolean;
  isLoading: boolean;
  /** Null while there is nothing to show on it. */
  map: ReactNode;
}

/** The face of the passport: the map of the explored land and what it adds up to. */
export function PassportHero(props: PassportHeroProps) {
  const { snapshot, visitedCities, isConfirmed, isLoading, map } = props;
  // Stays null without a snapshot. The figure then shows a dash, and the spoken label says that
  // the area isn't loaded instead of reading out the dash.
  const area = snapshot && squareKilometres(snapshot.areaM2);
  return (
    <View style={sheet.card}>
      <View style={sheet.map}>{map ?? <NoMap isNew={snapshot !== null} />}</View>
      <View style={sheet.body}>
        <Text style={sheet.caption}>МОЯ ГЕОГРАФИЯ · ВСЕ ПОЕЗДКИ</Text>
        <View style={sheet.figures}>
          <View
            accessible
            accessibilityLabel={area ? `${area} км² открыто` : 'Площадь пока не загружена'}
            style={sheet.area}
          >
            <FitText style={sheet.areaFigure}>{area ?? '—'}</FitText>
            <Text style={TYPE.caption}>км² открыто</Text>
          </View>
          <View accessible style={sheet.cities}>
            <FitText style={sheet.cityFigure}>{visitedCities ?? '—'}</FitText>
            <Text style={TYPE.caption}>Городов посещено</Text>
          </View>
        </View>
        {isLoading ? (
          <View style={sheet.state}>
            <ActivityIndicator size="small" color={OPEN_LAND} />
            <Text style={TYPE.body}>Собираем вашу карту…</Text>
          </View>
        ) : null}
        {snapshot && !isConfirmed ? (
          <View style={sheet.state}>
            <Icon name="clock" size={16} color={COLORS.textSecondary} />
            <Text style={TYPE.caption}>Предварительный прогресс</Text>
          </View>
        ) : null}
      </View>
    </View>
  );
}

/**
 * isNew means that a snapshot exists but gave no map, so the rider is told that it starts with the
 * first track. Without a snapshot it isn't known whether anything was explored, and the title
 * stays neutral.
 */
function NoMap({ isNew }: { isNew: boolean }) {
  return (
    <View style={sheet.noMap}>
      <Icon name="compass" size={40} color={OPEN_LAND} />
      <Text style={sheet.noMapTitle}>
        {isNew ? 'Всё начинается с первого следа' : 'Ваша карта путешествий'}
      </Text>
      <Text style={sheet.noMapText}>Запишите поездку, чтобы открыть новые места</Text>
    </View>
  );
}

/**
 * The map's height is fixed, so the figures don't move when the map replaces NoMap. The two
 * figures share the width 3 to 2: of 300 points left after the gap, the area gets 180 and the
 * cities 120.
 */
const sheet = StyleSheet.create({
  card: { overflow: 'hidden', borderRadius: RADIUS.sheet, backgroundColor: COLORS.surface },
  map: { height: 200, overflow: 'hidden', backgroundColor: '#0B0F0D' },
  noMap: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.xs,
    padding: SPACE.l,
  },
  noMapTitle: { ...TYPE.title, marginTop: SPACE.s, textAlign: 'center' },
  noMapText: { ...TYPE.caption, textAlign: 'center' },
  body: { gap: SPACE.m, padding: SPACE.l },
  caption: { ...TYPE.caption, letterSpacing: 1, fontWeight: '600', color: OPEN_LAND },
  figures: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACE.l },
  area: { flex: 3 },
  areaFigure: { ...TYPE.screen, ...TABULAR, fontSize: 48, lineHeight: 54, fontWeight: '700' },
  cities: {
    flex: 2,
    paddingLeft: SPACE.l,
    borderLeftWidth: 1,
    borderLeftColor: COLORS.border,
  },
  cityFigure: { ...TYPE.screen, ...TABULAR },
  state: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
});
