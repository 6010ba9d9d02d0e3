import { StyleSheet, Text, View } from 'react-native';

import { SPACE } from '@/components/ui/tokens';
import type { Race } from '@/lib/races/race';
import { disciplineLabel, raceDateLabel } from '@/lib/races/raceLabels';

/** `card` in lists, `detail` on the race's page, `fullscreen` over everything. */
export type PosterVariant = 'card' | 'detail' | 'fullscreen';

const LOOKS = {
  enduro: { ground: '#284435', band: '#537354', mark: '#9EB279', letters: 'EN' },
  motocross: { ground: '#642E1D', band: '#AD4A28', mark: '#D96337', letters: 'MX' },
} as const;

/** Light squares of a chequered flag, by row and column. */
const SQUARES = [0, 1, 2].flatMap((row) =>
  [0, 1, 2, 3].filter((column) => (row + column) % 2 === 0).map((column) => [row, column] as const),
);
const SQUARE = 8;

/** Stands in for a poster that isn't there, or not yet. */
export function RaceGraphic({ race, variant }: { race: Race; variant: PosterVariant }) {
  const isEnduro = race.discipline === 'enduro' || race.discipline === 'hard_enduro';
  const look = LOOKS[isEnduro ? 'enduro' : 'motocross'];
  const isCard = variant === 'card';
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[sheet.graphic, { backgroundColor: look.ground }]}
    >
      <View style={[sheet.band, sheet.wide, { backgroundColor: look.band }]} />
      <View style={[sheet.band, sheet.narrow, { backgroundColor: look.band }]} />
      <Text allowFontScaling={false} style={[sheet.letters, { color: look.mark }]}>
        {look.letters}
      </Text>
      <View style={sheet.flag}>
        {SQUARES.map(([row, column]) => (
          <View
            key={`${row} ${column}`}
            style={[sheet.square, { top: row * SQUARE, left: column * SQUARE }]}
          />
        ))}
      </View>
      <Text numberOfLines={1} style={sheet.discipline}>
        {disciplineLabel(race.discipline).toLocaleUpperCase('ru-RU')}
      </Text>
      <Text numberOfLines={2} style={[sheet.date, isCard && sheet.dateOfCard]}>
        {raceDateLabel(race)}
      </Text>
      {isCard ? null : (
        <Text style={sheet.year}>{`Анонс гонки · ${race.start_date.slice(0, 4)}`}</Text>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  graphic: {
    ...StyleSheet.absoluteFill,
    overflow: 'hidden',
    justifyContent: 'center',
    gap: SPACE.xs,
    padding: SPACE.l,
  },
  band: { position: 'absolute', top: -80, bottom: -80, transform: [{ rotate: '28deg' }] },
  wide: { right: 56, width: 44 },
  narrow: { right: 22, width: 16, opacity: 0.6 },
  letters: {
    position: 'absolute',
    right: -SPACE.m,
    bottom: -SPACE.xl,
    fontSize: 120,
    lineHeight: 130,
    fontWeight: '800',
    opacity: 0.32,
  },
  flag: { position: 'absolute', top: SPACE.m, right: SPACE.m, width: SQUARE * 4 },
  square: { position: 'absolute', width: SQUARE, height: SQUARE, backgroundColor: '#F6D9C5' },
  discipline: {
    fontSize: 13,
    lineHeight: 18,
    fontWeight: '600',
    letterSpacing: 1,
    color: '#FFFFFF',
  },
  date: { maxWidth: '80%', fontSize: 30, lineHeight: 35, fontWeight: '700', color: '#FFFFFF' },
  dateOfCard: { fontSize: 24, lineHeight: 29 },
  year: { fontSize: 15, lineHeight: 21, color: '#FFFFFF' },
});
