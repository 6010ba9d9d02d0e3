/*
 * Draws a ride as a large tappable card: date and context, place, two columns of figures, then
 * optional lines for the motorcycle and pending sync. The texts arrive ready-made in the ride
 * description, so nothing is computed or formatted here beyond keeping values on one line. The
 * whole card is a single button for screen readers, with one spoken label assembled from the same
 * fields.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { unbroken } from '@/components/ui/unbroken';
import { COLORS } from '@/lib/config/palette';
import type { RideDescription } from '@/lib/history/rideDescription';

/**
 * The card does not know where a press leads; its parent decides through onPress.
 */
interface RideCardProps {
  ride: RideDescription;
  onPress: () => void;
}

/** One ride of the history with all its figures. */
export function RideCard({ ride, onPress }: RideCardProps) {
  // All of these are display strings, units included, so they go into both the label and the
  // layout unchanged.
  const { date, context, place, distance, duration, averageSpeed, maximumSpeed } = ride;
  // An accessible parent's label replaces the texts inside it, so a figure added to the card must
  // be added here too. Optional parts bring their own leading space: without a motorcycle, a
  // waiting ride ends in '… Ожидает синхронизации.' with no double gap. The history test matches
  // the date at the start and this sentence at the end.
  const label =
    `${date}. ${context}. ${place}. Дистанция ${distance}. Время записи ${duration}.` +
    ` Средняя скорость ${averageSpeed}. Максимальная скорость ${maximumSpeed}.` +
    (ride.motorcycle ? ` Мотоцикл ${ride.motorcycle}.` : '') +
    (ride.isWaiting ? ' Ожидает синхронизации.' : '');
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityHint="Открыть результат поездки"
      onPress={onPress}
      style={sheet.card}
    >
      <View style={sheet.head}>
        <View style={sheet.titles}>
          <Text style={TYPE.title}>{unbroken(date)}</Text>
          <Text style={sheet.secondary}>{context}</Text>
        </View>
        <Icon name="chevron" size={20} color={COLORS.textSecondary} />
      </View>
      <Line icon="place" text={place} />
      <View style={sheet.figures}>
        <View style={sheet.way}>
          <Figure value={distance} label="Дистанция" />
          <Text style={sheet.speed}>Ср. {unbroken(averageSpeed)}</Text>
        </View>
        <View style={sheet.time}>
          <Figure value={duration} label="Время записи" />
          <Text style={sheet.speed}>Макс. {unbroken(maximumSpeed)}</Text>
        </View>
      </View>
      {ride.motorcycle ? <Line icon="motorcycle" text={ride.motorcycle} /> : null}
      {ride.isWaiting ? (
        <Line icon="offline" text="Ожидает синхронизации" color={COLORS.warning} />
      ) : null}
    </Tap>
  );
}

/**
 * The value stands above its caption and passes through unbroken, as do the date and the speeds,
 * while longer texts such as place and context may wrap.
 */
function Figure({ value, label }: { value: string; label: string }) {
  return (
    <View>
      <Text style={sheet.value}>{unbroken(value)}</Text>
      <Text style={TYPE.caption}>{label}</Text>
    </View>
  );
}

/**
 * Without a color the line is drawn in the secondary text colour; the sync line passes the warning
 * colour instead.
 */
interface LineProps {
  icon: IconName;
  text: string;
  color?: string;
}

/**
 * One colour serves both icon and text, so they cannot drift apart. It is set inline after the
 * sheet style and therefore wins over the caption's own colour.
 */
function Line({ icon, text, color = COLORS.textSecondary }: LineProps) {
  return (
    <View style={sheet.line}>
      <Icon name={icon} size={16} color={color} />
      <Text style={[sheet.lineText, { color }]}>{text}</Text>
    </View>
  );
}

/**
 * The left column takes at least 38% of the width and grows if its content is wider; the right one
 * fills what is left. Fixed-share columns would squeeze a long distance instead.
 */
const sheet = StyleSheet.create({
  card: {
    padding: SPACE.l,
    gap: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  titles: { flex: 1, gap: 2 },
  secondary: { ...TYPE.body, color: COLORS.textSecondary },
  // The same two columns in all cards, so that the eye can run down the list.
  figures: { flexDirection: 'row', gap: SPACE.m },
  way: { minWidth: '38%', gap: SPACE.s },
  time: { flex: 1, gap: SPACE.s },
  value: { ...TYPE.section, ...TABULAR },
  speed: { ...TYPE.body, ...TABULAR },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  lineText: { ...TYPE.caption, flex: 1 },
});
