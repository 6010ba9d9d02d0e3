/*
 * Draws one motorcycle of the garage overview as a card that opens its own page when pressed. The
 * row arrives already computed: the card shows the name at once, and the engine hours and next
 * work replace a placeholder when the rest is known. The work section picks which tasks to show,
 * limits their number and, when there are none, suggests a next step that fits the motorcycle.
 * Nothing is loaded or stored here.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Skeleton } from '@/components/ui/Skeleton';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MaintenanceItem } from '@/lib/garage/maintenanceItems';
import {
  isElectricMotorcycle,
  motorcycleEngineLabel,
  motorcycleName,
} from '@/lib/motorcycles/motorcycle';
import type { GarageOverviewRow } from '@/lib/garage/overview';

import { hoursText, maintenanceTime } from './garageTexts';
import { isUrgent } from './itemOrder';

/**
 * With five tasks the card lists two and adds "Ещё работ: 3".
 */
const SHOWN_ITEMS = 2;
/**
 * Used for the dot and for the texts of urgent work, so the two always match.
 */
const URGENT = '#ED8C7A';
const SOON = '#D8AF68';

/**
 * Looked up by the row's `hoursSource`, so each source needs an entry here. The caption stands
 * under the hours, and also under the prompt that replaces them when they are missing.
 */
const SOURCES = {
  combined: 'Счётчик + оценка после сверки',
  reading: 'По счётчику',
  estimate: 'Оценка по заездам',
  unknown: 'Добавьте показание счётчика',
} as const;

interface OverviewBikeProps {
  row: GarageOverviewRow;
  /** Only the motorcycle itself is known yet. */
  isComing: boolean;
}

/** One motorcycle with its engine hours and the work that comes next. */
export function OverviewBike({ row, isComing }: OverviewBikeProps) {
  const router = useRouter();
  const { motorcycle } = row;
  const { id, brand, model, is_primary: isPrimary } = motorcycle;
  // The whole card is a single button, and its label is read in place of the texts inside. It can
  // be pressed while the rest is still coming, because the route needs only the id.
  return (
    <Tap
      accessibilityLabel={`Открыть гараж: ${motorcycleName(motorcycle)}`}
      onPress={() =>
        router.push({ pathname: '/garage-bike/[motorcycleId]', params: { motorcycleId: id } })
      }
      style={({ pressed }) => [sheet.card, pressed && sheet.pressed]}
    >
      <View>
        <View style={sheet.line}>
          <Text style={sheet.brand}>{brand.toUpperCase()}</Text>
          {isPrimary ? <Text style={sheet.badge}>Основной</Text> : null}
        </View>
        <Text style={sheet.model}>{model}</Text>
        <Text style={TYPE.caption}>{motorcycleEngineLabel(motorcycle)}</Text>
      </View>
      {isComing ? (
        <Skeleton height={160} radius={RADIUS.small} />
      ) : (
        <>
          <EngineHours row={row} />
          <NextWork row={row} />
        </>
      )}
      <View style={sheet.line}>
        <Text style={sheet.open}>Открыть мотоцикл</Text>
        <Text style={sheet.open}>↗</Text>
      </View>
    </Tap>
  );
}

/**
 * Only null means that the hours are unknown; a motorcycle with 0 hours gets the meter, not the
 * prompt. Number and unit are grouped into one accessible element, so they are read as one phrase.
 */
function EngineHours({ row: { hours, hoursSource } }: { row: GarageOverviewRow }) {
  return (
    <View>
      {hours === null ? (
        <Text style={TYPE.title}>Укажите моточасы</Text>
      ) : (
        <View accessible accessibilityLabel={`${hoursText(hours)} мч`} style={sheet.meter}>
          <Text style={sheet.hours}>{hoursText(hours)}</Text>
          <Text style={sheet.unit}>мч</Text>
        </View>
      )}
      <Text style={TYPE.caption}>{SOURCES[hoursSource]}</Text>
    </View>
  );
}

/**
 * Lists the work that needs attention or, failing that, the next planned task. The planned task is
 * never mixed in with the others.
 */
function NextWork({ row }: { row: GarageOverviewRow }) {
  // The badge counts `urgent`, while the rows come from `attention`, so its number can differ from
  // the number of tasks listed.
  const { attention, urgent, nextPlanned } = row;
  // Three tasks in `attention` give two rows and one more in the caption, whatever is planned
  // next. With none, a planned task gives a single row, and without that the list is empty and a
  // hint takes its place.
  const items = attention.length > 0 ? attention : nextPlanned ? [nextPlanned] : [];
  return (
    <View style={sheet.service}>
      <View style={sheet.line}>
        <Text style={TYPE.strong}>Обслуживание</Text>
        {urgent.length > 0 ? (
          <Text style={sheet.urgent}>Требует внимания · {urgent.length}</Text>
        ) : null}
      </View>
      {items.slice(0, SHOWN_ITEMS).map((item) => (
        <Task key={item.task.id} item={item} />
      ))}
      {items.length > SHOWN_ITEMS ? (
        <Text style={TYPE.caption}>Ещё работ: {items.length - SHOWN_ITEMS}</Text>
      ) : null}
      {items.length === 0 ? <Text style={TYPE.caption}>{nothingPlanned(row)}</Text> : null}
    </View>
  );
}

/**
 * Chooses the hint for a card without tasks; the first condition that fits wins, so the order
 * matters.
 */
function nothingPlanned({ motorcycle, hasTemplate, unknownCount }: GarageOverviewRow): string {
  // Checked before the template, so an electric motorcycle is asked for the rider's own tasks and
  // not for a maintenance schedule.
  if (isElectricMotorcycle(motorcycle)) return 'Добавьте свои работы по обслуживанию';
  if (!hasTemplate) return 'Настройте регламент обслуживания';
  // Tasks with an unknown history are reported before the card says that there is no active work:
  // with three of them the hint ends in "работ: 3".
  return unknownCount > 0
    ? `Уточните историю обслуживания · работ: ${unknownCount}`
    : 'Нет активных работ';
}

/**
 * One task with a coloured dot and the time it is due.
 */
function Task({ item }: { item: MaintenanceItem }) {
  // Urgency is tested first and wins over the "soon" status. A task that is coming soon colours
  // only its dot; the text changes colour for urgent work alone.
  const dot = isUrgent(item) ? URGENT : item.status === 'soon' ? SOON : COLORS.textSecondary;
  return (
    <View style={sheet.task}>
      <View style={[sheet.dot, { backgroundColor: dot }]} />
      <View style={sheet.taskTexts}>
        <Text style={TYPE.body}>{item.task.title}</Text>
        <Text style={isUrgent(item) ? sheet.urgent : TYPE.caption}>{maintenanceTime(item)}</Text>
      </View>
    </View>
  );
}

/**
 * The dot's radius is half its size, which makes it round. The meter aligns on the baseline, so
 * the small unit stands level with the large number.
 */
const sheet = StyleSheet.create({
  card: {
    gap: SPACE.l,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  pressed: { opacity: 0.85 },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: SPACE.m,
  },
  brand: { ...TYPE.caption, fontWeight: '600', letterSpacing: 3, color: COLORS.text },
  badge: {
    ...TYPE.caption,
    paddingHorizontal: SPACE.s,
    borderRadius: RADIUS.pill,
    borderWidth: 1,
    borderColor: COLORS.border,
  },
  model: { ...TYPE.screen, fontWeight: '800' },
  meter: { flexDirection: 'row', alignItems: 'baseline', gap: SPACE.s },
  hours: { ...TYPE.screen, ...TABULAR, fontSize: 40, lineHeight: 46 },
  unit: { ...TYPE.body, color: COLORS.textSecondary },
  service: {
    gap: SPACE.s,
    paddingTop: SPACE.l,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  urgent: { ...TYPE.caption, fontWeight: '600', color: URGENT },
  task: { flexDirection: 'row', gap: SPACE.m },
  dot: { width: 8, height: 8, borderRadius: 4, marginTop: 7 },
  taskTexts: { flex: 1 },
  open: { ...TYPE.strong, color: COLORS.accent },
});
