/*
 * Lays badges out in a wrapping grid of cells, each with an icon, a small mark, the name, the
 * condition and the status. A cell asks a helper for the date of earning and leaves that line out
 * when it gets null. Whether the badge is earned decides the colours, the mark and the status
 * text.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import type { Badge } from '@/lib/achievements/achievementSnapshot';
import { COLORS } from '@/lib/config/palette';

import { BadgeIcon } from './BadgeIcon';
import { GOLD, WARM } from './medals';

export function BadgeGrid({ badges }: { badges: readonly Badge[] }) {
  return (
    <View style={sheet.grid}>
      {badges.map((badge) => (
        <BadgeCell key={badge.id} badge={badge} />
      ))}
    </View>
  );
}

/**
 * A missing date is turned into NaN, because a null given to Date would mean the start of 1970.
 * NaN and unreadable text both make an invalid Date, whose time is NaN, and end as null. A date on
 * a badge that isn't earned is ignored too. The day is that of the device's time zone, written
 * like 05.06.2026.
 */
function earnedOn({ earned, earnedAt }: Badge): string | null {
  const date = new Date(earnedAt ?? NaN);
  return earned && !Number.isNaN(date.getTime()) ? date.toLocaleDateString('ru-RU') : null;
}

function BadgeCell({ badge }: { badge: Badge }) {
  const { earned, name, description } = badge;
  const date = earnedOn(badge);
  return (
    <View style={[sheet.cell, earned && sheet.earned]}>
      <View style={[sheet.medal, earned && sheet.earnedMedal]}>
        <BadgeIcon badge={badge} size={30} />
        <View style={sheet.mark}>
          <Icon
            name={earned ? 'check' : 'lock'}
            size={14}
            color={earned ? GOLD : COLORS.textSecondary}
          />
        </View>
      </View>
      <Text style={sheet.name}>{name}</Text>
      <Text style={sheet.text}>{description || 'Условие пока не указано'}</Text>
      <Text style={[sheet.text, earned && sheet.gold]}>
        {earned ? 'Получено' : 'Предстоит открыть'}
      </Text>
      {date ? <Text style={sheet.text}>{date}</Text> : null}
    </View>
  );
}

/**
 * Two cells take 92% of a row and leave 8% for the gap, while three would need 138% and so wrap.
 * Growing fills the rest, and a lone last cell spreads over the whole row. The earned styles
 * change colours only, so both kinds of cell are laid out alike.
 */
const sheet = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.m },
  cell: {
    flexBasis: '46%',
    flexGrow: 1,
    alignItems: 'center',
    gap: SPACE.xs,
    padding: SPACE.l,
    borderWidth: 1,
    borderColor: COLORS.surface,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  earned: { borderColor: WARM.border, backgroundColor: WARM.surface },
  medal: {
    width: 64,
    height: 64,
    marginBottom: SPACE.xs,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: COLORS.border,
    borderRadius: 32,
  },
  earnedMedal: { borderColor: GOLD },
  mark: {
    position: 'absolute',
    right: -6,
    bottom: -4,
    padding: 4,
    borderRadius: 12,
    backgroundColor: COLORS.background,
  },
  name: { ...TYPE.strong, textAlign: 'center' },
  text: { ...TYPE.caption, textAlign: 'center' },
  gold: { color: GOLD },
});
