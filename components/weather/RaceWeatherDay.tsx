import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { ACCENT_TINT, OPACITY, RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ForecastDay } from '@/lib/weather/forecast';
import { weatherAppearance, weatherLabel } from '@/lib/weather/weatherCodes';
import { dayParts, fullDayName, wholeDegrees } from '@/lib/weather/weatherTexts';

export interface WeatherScheduleRow {
  date: string;
  local_time: string;
  label: string;
}

interface RaceWeatherDayProps {
  /** A day of an outing, not of a race. */
  ride?: boolean;
  date: string;
  index: number;
  singleDay: boolean;
  /** What is planned, on any day. */
  schedule?: readonly WeatherScheduleRow[];
  forecast?: ForecastDay;
  /** Why there is no forecast. */
  unavailable: string;
  canOpen: boolean;
  expanded: boolean;
  onPress: () => void;
}

const NARROW_WIDTH = 350;
const LARGE_LETTERS = 1.25;

/** One day of a race or outing: what is planned, and the weather beside it. */
export function RaceWeatherDay({
  ride = false,
  date,
  index,
  singleDay,
  schedule = [],
  forecast,
  unavailable,
  canOpen,
  expanded,
  onPress,
}: RaceWeatherDayProps) {
  const { width, fontScale } = useWindowDimensions();
  const isNarrow = width < NARROW_WIDTH || fontScale > LARGE_LETTERS;
  const items = schedule
    .filter((item) => item.date === date)
    .sort((a, b) => (a.local_time < b.local_time ? -1 : a.local_time > b.local_time ? 1 : 0));
  const first = items[0];
  const event = ride ? 'выезда' : 'гонки';
  const title = singleDay ? `День ${event}` : `${index + 1}-й день ${event}`;
  const { weekday, day, month } = dayParts(date);

  const line = ({ local_time: time, label }: WeatherScheduleRow) => `${time} · ${label}`;
  const lines =
    ride && first
      ? items.map(line)
      : [first ? line(first) : ride ? 'Прогноз на день' : 'Программа уточняется'];
  const spokenItems = (ride ? items : items.slice(0, 1))
    .map(({ local_time: time, label }) => `${time}, ${label}. `)
    .join('');

  const weather = <DayWeather forecast={forecast} unavailable={unavailable} inLine={isNarrow} />;
  return (
    <Tap
      accessible
      accessibilityRole={canOpen ? 'button' : undefined}
      accessibilityLabel={`${fullDayName(date)}. ${title}. ${spokenItems}${spokenWeather(forecast) ?? unavailable}`}
      accessibilityHint={canOpen ? 'Открыть почасовой прогноз' : undefined}
      accessibilityState={{ expanded }}
      disabled={!canOpen}
      onPress={onPress}
      style={() => sheet.row}
    >
      {({ pressed }) => (
        <View style={[sheet.content, pressed && { opacity: OPACITY.pressed }]}>
          <View style={[sheet.date, index === 0 && sheet.firstDate]}>
            <Text style={sheet.weekday}>{weekday}</Text>
            <Text style={sheet.day}>{day}</Text>
            <Text numberOfLines={1} style={sheet.month}>
              {month}
            </Text>
          </View>
          <View style={sheet.texts}>
            <View style={sheet.title}>
              <Icon
                name="flag"
                size={16}
                color={index === 0 ? COLORS.accent : COLORS.textSecondary}
              />
              <Text style={sheet.titleText}>{title}</Text>
            </View>
            {lines.map((text, row) => (
              <Text key={row} style={sheet.line}>
                {text}
              </Text>
            ))}
            {!ride && items.length > 1 ? (
              <Text style={TYPE.caption}>Полная программа ниже</Text>
            ) : null}
            {isNarrow ? weather : null}
          </View>
          {isNarrow ? null : weather}
          {canOpen ? <Icon name="chevron" size={18} color={COLORS.textSecondary} /> : null}
        </View>
      )}
    </Tap>
  );
}

function spokenWeather(forecast: ForecastDay | undefined): string | undefined {
  if (!forecast) return undefined;
  const degrees = (value: number | null) => (value === null ? 'нет данных' : wholeDegrees(value));
  return `${weatherLabel(forecast.code)}, максимум ${degrees(forecast.max)}, минимум ${degrees(forecast.min)}`;
}

interface DayWeatherProps {
  forecast?: ForecastDay;
  unavailable: string;
  inLine: boolean;
}

function DayWeather({ forecast, unavailable, inLine }: DayWeatherProps) {
  if (!forecast) {
    return <Text style={[sheet.missing, inLine && sheet.missingInLine]}>{unavailable}</Text>;
  }
  const look = weatherAppearance(forecast.code);
  return (
    <View style={[sheet.weather, inLine && sheet.inLine]}>
      {look ? (
        <Icon name={look.icon} size={26} color={look.color} />
      ) : (
        <Text style={sheet.missing}>{weatherLabel(forecast.code)}</Text>
      )}
      <Text style={sheet.warmest}>{wholeDegrees(forecast.max)}</Text>
      <Text style={sheet.coldest}>{wholeDegrees(forecast.min)}</Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  row: { backgroundColor: COLORS.surface },
  content: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, padding: SPACE.m },
  date: {
    width: 72,
    alignItems: 'center',
    paddingVertical: SPACE.s,
    paddingHorizontal: 2,
    borderRadius: RADIUS.small,
    borderWidth: 1,
    borderColor: COLORS.surfaceLight,
    backgroundColor: COLORS.surfaceLight,
  },
  firstDate: { borderColor: COLORS.accent, backgroundColor: ACCENT_TINT },
  weekday: { ...TYPE.caption, color: COLORS.text },
  day: { ...TYPE.section, ...TABULAR, fontWeight: '700' },
  month: { ...TYPE.caption, color: COLORS.text },
  texts: { flex: 1, gap: 2 },
  title: { flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  titleText: { ...TYPE.strong, flex: 1 },
  line: { ...TYPE.body, ...TABULAR },
  weather: { alignItems: 'center', minWidth: 44 },
  inLine: { flexDirection: 'row', justifyContent: 'flex-start', gap: SPACE.s, marginTop: SPACE.xs },
  warmest: { ...TYPE.title, ...TABULAR },
  coldest: { ...TYPE.caption, ...TABULAR },
  missing: { ...TYPE.caption, maxWidth: 84, textAlign: 'right' },
  missingInLine: { maxWidth: undefined, textAlign: 'left' },
});
