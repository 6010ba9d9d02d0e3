import type { EventPeriod } from '@/lib/events/eventPeriod';
import { DEFAULT_TIMEZONE, eventLocalParts } from '@/lib/events/eventZone';
import { shiftDay } from '@/lib/time/calendar';

import type { Forecast, ForecastDay } from './forecast';
import { weatherDates, type WeatherPeriod } from './weatherDates';

export interface WeatherDay {
  date: string;
  /** In the period, from 0. */
  index: number;
  isPast: boolean;
  forecast?: ForecastDay;
  /** Its hours are known and still of use. */
  canOpen: boolean;
}

export interface WeatherDays {
  /** Unknown as long as nobody knows the zone in which the event starts. */
  dates?: EventPeriod;
  today: string;
  days: WeatherDay[];
  isPast: boolean;
  /** The forecast ends before the event does. */
  isBeyond: boolean;
  /** The forecast reaches the period and says something about it. */
  isCovered: boolean;
}

/** What a forecast says about the days of an event. */
export function weatherDays(
  period: WeatherPeriod,
  timezone: string | undefined,
  forecast: Forecast | undefined,
  most: number,
  now: number,
): WeatherDays {
  const zone = forecast?.timezone ?? timezone;
  const today = eventLocalParts(now, zone ?? DEFAULT_TIMEZONE).date;
  const dates = zone ? weatherDates(period, zone) : 'startDate' in period ? period : undefined;
  if (!dates) {
    return { today, days: [], isPast: false, isBeyond: false, isCovered: false };
  }
  const known = new Map(forecast?.days.map((day) => [day.date, day]));
  const hourly = new Set(forecast?.hours.map(({ time }) => time.slice(0, 10)));
  const days: WeatherDay[] = [];
  for (let { startDate: date } = dates; date <= dates.endDate; date = shiftDay(date, 1)) {
    if (days.length === most) break;
    const isPast = date < today;
    days.push({
      date,
      index: days.length,
      isPast,
      forecast: isPast ? undefined : known.get(date),
      canOpen: !isPast && hourly.has(date),
    });
  }
  const lastKnown = forecast?.days.at(-1)?.date;
  return {
    dates,
    today,
    days,
    isPast: dates.endDate < today,
    isBeyond: !!lastKnown && dates.endDate > lastKnown,
    isCovered: !!forecast?.days.some(
      ({ date }) => date >= today && dates.startDate <= date && date <= dates.endDate,
    ),
  };
}

/** There is no forecast for what lies behind. */
export function isWeatherPast(
  period: WeatherPeriod,
  zone: string | undefined,
  now: number,
): boolean {
  const place = zone ?? DEFAULT_TIMEZONE;
  return weatherDates(period, place).endDate < eventLocalParts(now, place).date;
}
