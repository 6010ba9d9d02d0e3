/*
 * Draws a badge's icon in the middle of a ring made of two circles: a full track, and a gold arc
 * over it whose length follows the progress.
 */
import { StyleSheet, View } from 'react-native';
import { Circle, Svg } from 'react-native-svg';

import type { AchievementTier } from '@/lib/achievements/achievementSnapshot';
import { COLORS } from '@/lib/config/palette';

import { BadgeIcon } from './BadgeIcon';
import { GOLD } from './medals';

const SIZE = 64;
const RING = 5;
/**
 * A stroke is centred on its circle, so half of it lies outside: 29.5 plus 2.5 is 32, which just
 * reaches the edge and isn't cut off.
 */
const RADIUS = (SIZE - RING) / 2;
/**
 * The full circle, about 185.4. The arc is a dash of that length times the progress, so 0.25 draws
 * about 46.3; the gap is a whole circle long, which keeps the dash from repeating. At zero no arc
 * is drawn, since its round caps could leave a dot.
 */
const ROUND = 2 * Math.PI * RADIUS;

/** A badge in a ring that closes as the rider comes nearer to it. */
export function Medal({ tier, progress }: { tier: AchievementTier; progress: number }) {
  const ring = { cx: SIZE / 2, cy: SIZE / 2, r: RADIUS, fill: 'none', strokeWidth: RING };
  return (
    <View style={sheet.medal}>
      <View style={sheet.ring}>
        <Svg width={SIZE} height={SIZE}>
          <Circle {...ring} stroke={COLORS.border} />
          {progress > 0 ? (
            <Circle
              {...ring}
              stroke={GOLD}
              strokeLinecap="round"
              strokeDasharray={[progress * ROUND, ROUND]}
            />
          ) : null}
        </Svg>
      </View>
      <BadgeIcon badge={tier} size={28} />
    </View>
  );
}

const sheet = StyleSheet.create({
  medal: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SIZE / 2,
    backgroundColor: COLORS.background,
  },
  // Rings begin on the right; this one begins at the top.
  ring: { ...StyleSheet.absoluteFill, transform: [{ rotate: '-90deg' }] },
});
