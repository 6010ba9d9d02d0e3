import { ScrollView } from 'react-native';

import { ListPanel } from '@/components/ui/ListRow';
import { SPACE } from '@/components/ui/tokens';
import type { WeatherDay } from '@/lib/weather/weatherDays';

import { CompactWeatherDay } from './CompactWeatherDay';
import { RaceWeatherDay, type WeatherScheduleRow } from './RaceWeatherDay';
import { WeatherTile } from './WeatherTile';

interface WeatherDayListProps {
  days: readonly WeatherDay[];
  ride: boolean;
  compact: boolean;
  schedule?: readonly WeatherScheduleRow[];
  loading: boolean;
  /** Why a day has no forecast. */
  missing: (day: WeatherDay) => string;
  opened?: WeatherDay;
  onOpen: (day: WeatherDay) => void;
}

/** The days of an event: a few lines each, rows with what is planned, or tiles beside each other. */
export function WeatherDayList({
  days,
  ride,
  compact,
  schedule,
  loading,
  missing,
  opened,
  onOpen,
}: WeatherDayListProps) {
  const singleDay = days.length === 1;
  if (ride && compact) {
    return days.map((day) =>
      day.forecast ? (
        <CompactWeatherDay
          key={day.date}
          forecast={day.forecast}
          singleDay={singleDay}
          canOpen={day.canOpen}
          onPress={() => onOpen(day)}
        />
      ) : null,
    );
  }
  if (ride || schedule) {
    return (
      <ListPanel>
        {days.map((day) => (
          <RaceWeatherDay
            key={day.date}
            ride={ride}
            date={day.date}
            index={day.index}
            singleDay={singleDay}
            schedule={schedule}
            forecast={day.forecast}
            unavailable={missing(day)}
            canOpen={day.canOpen}
            expanded={opened?.date === day.date}
            onPress={() => onOpen(day)}
          />
        ))}
      </ListPanel>
    );
  }
  if (days.length === 0) return null;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      contentContainerStyle={{ gap: SPACE.s }}
    >
      {days.map((day) => (
        <WeatherTile
          key={day.date}
          day={day}
          loading={loading}
          selected={opened?.date === day.date}
          onPress={() => onOpen(day)}
        />
      ))}
    </ScrollView>
  );
}
