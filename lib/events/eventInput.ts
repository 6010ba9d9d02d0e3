/*
 * Checks an event's input and gives back one Russian message for each field that has to be mended.
 * A list of rules comes first, and the public text policy then looks at the fields that are still
 * without an error. The order in which errors are added is part of the result, because
 * `validateEventInput` throws the first of them. The present moment is passed in, with the
 * server's time as the default.
 */
import { isOnEarth } from '@/lib/geo/coordinate';
import { parseUrl } from '@/lib/platform/url';
import { PUBLIC_TEXT_POLICY, publicTextFieldError } from '@/lib/publicText/publicTextPolicy';
import { serverTime } from '@/lib/time/serverTime';

import type { EventInput } from './event';
import { eventHasEnded } from './eventTiming';

/** What is wrong with an event, by field, in the order in which it should be mended. */
export type EventFieldErrors = Partial<Record<keyof EventInput, string>>;

interface InputOptions {
  /** An event that is published already is changed or restored. */
  editing?: boolean;
}

const DAY_MINUTES = 1440;
const MOST_MINUTES = 2_147_483_647;
const WRONG_POINT = 'Выберите корректную точку на карте.';

/** Nothing at all counts as right: links are optional. */
export function isHttpsUrl(value: string | null | undefined): boolean {
  if (!value) return true;
  const url = parseUrl(value);
  return url?.protocol === 'https:' && !url.username && !url.password;
}

const isBlank = (text: string) => !text.trim();

/** For a text that must be there and has a longest length. */
function textError(text: string, most: number, missing: string, tooLong: string): string | null {
  // Blank is asked first, so a text of spaces is reported as missing, however long it is. The
  // length counts the text untrimmed.
  if (isBlank(text)) return missing;
  return text.length > most ? tooLong : null;
}

function placeError({ region, city }: EventInput): string | null {
  // Both names share one message under `region`, so a missing city shows there as well.
  if (isBlank(region) || isBlank(city)) {
    return 'Выберите место на карте — город и регион определятся автоматически.';
  }
  return Math.max(region.length, city.length) > 100
    ? 'Выберите ближайший населённый пункт с более коротким названием.'
    : null;
}

function startError(input: EventInput, now: number, editing: boolean): string | null {
  // A published ride may have started already; what counts is whether it has ended by the rule in
  // `eventHasEnded`. Races and new events need a start still to come.
  if (editing && input.kind === 'ride') {
    const isOver = eventHasEnded({ ...input, timezone: input.timezone ?? null }, now);
    return isOver ? 'Дата окончания выезда уже прошла.' : null;
  }
  // An empty or unreadable start parses to NaN, which is never greater than `now`, so it is
  // refused too.
  return Date.parse(input.starts_at) > now ? null : 'Выберите дату и время в будущем.';
}

function isZone(zone: string | undefined): boolean {
  try {
    // Formatting throws a RangeError for a zone the platform doesn't know. An undefined zone means
    // the device's own and passes.
    new Date(0).toLocaleDateString('ru-RU', { timeZone: zone });
    return true;
  } catch {
    return false;
  }
}

function durationError({ kind, duration_minutes: minutes }: EventInput): string | null {
  const most = kind === 'ride' ? MOST_MINUTES : DAY_MINUTES;
  // The whole-number test also turns away NaN and 90.5. With 1441 minutes a ride passes and a race
  // doesn't.
  if (Number.isInteger(minutes) && minutes >= 15 && minutes <= most) return null;
  return kind === 'ride'
    ? 'Окончание должно быть позже начала минимум на 15 минут. Проверьте даты и время.'
    : 'Продолжительность гонки — от 15 минут до суток.';
}

function pointError(latitude: number | null, longitude: number | null): string | null {
  const isNone = latitude == null && longitude == null;
  // No point at all is fine, but half of one is not: the missing half goes on to `isOnEarth` as it
  // is, for the `!` only quiets the type checker.
  return isNone || isOnEarth({ latitude: latitude!, longitude: longitude! }) ? null : WRONG_POINT;
}

export function eventFieldErrors(
  input: EventInput,
  now = serverTime(),
  { editing = false }: InputOptions = {},
): EventFieldErrors {
  const link = (value: string | null, what: string) =>
    isHttpsUrl(value)
      ? null
      : `Вставьте ссылку${what}, начинающуюся с https://, без логина и пароля.`;
  // Unlike `textError` this lets an empty text pass, which suits the optional fields.
  const tooLong = (text: string, most: number, message: string) =>
    text.length > most ? message : null;

  // The order of the rows decides which error comes first, so moving one changes what the author
  // is told to mend first. `meeting_details` has two rows, one for its length and one for a
  // meeting point without an explanation.
  const rules: readonly (readonly [keyof EventInput, string | null])[] = [
    [
      'title',
      input.title.trim().length < 3
        ? 'Введите название: хотя бы 3 символа.'
        : tooLong(input.title, 120, 'Сократите название до 120 символов.'),
    ],
    ['region', placeError(input)],
    [
      'meeting_area',
      textError(
        input.meeting_area,
        500,
        'Укажите, где катаемся: например, название трассы или леса.',
        'Сократите название места до 500 символов.',
      ),
    ],
    ['starts_at', startError(input, now, editing)],
    ['timezone', isZone(input.timezone) ? null : 'Выберите часовой пояс места выезда.'],
    ['duration_minutes', durationError(input)],
    ['experiences', input.experiences.length ? null : 'Выберите хотя бы один уровень участников.'],
    [
      'pace',
      textError(
        input.pace,
        200,
        'Выберите темп или опишите его своими словами.',
        'Сократите описание темпа до 200 символов.',
      ),
    ],
    [
      'terrain',
      textError(
        input.terrain,
        1000,
        'Опишите маршрут и препятствия, чтобы участники оценили сложность.',
        'Сократите описание маршрута до 1000 символов.',
      ),
    ],
    ['description', tooLong(input.description, 5000, 'Сократите описание до 5000 символов.')],
    [
      'meeting_details',
      tooLong(input.meeting_details, 2000, 'Сократите пояснение к месту сбора до 2000 символов.'),
    ],
    ['public_lat', pointError(input.public_lat, input.public_lng)],
    ['meeting_lat', pointError(input.meeting_lat, input.meeting_lng)],
    [
      'meeting_details',
      input.meeting_lat != null && isBlank(input.meeting_details)
        ? 'Добавьте пояснение к месту сбора или уберите точку.'
        : null,
    ],
    ['official_url', link(input.official_url, '')],
    ['gpx_url', link(input.gpx_url, ' на GPX')],
  ];
  const errors: EventFieldErrors = {};
  // Only a found error is written, so a later row that passes doesn't wipe out what an earlier one
  // for the same field has found.
  for (const [field, error] of rules) if (error) errors[field] = error;
  for (const field of PUBLIC_TEXT_POLICY.fields.social_events as PublicField[]) {
    // A field keeps the message it already has. `organizer` may be null and is then checked as an
    // empty text. What is found here comes after the errors from the rules.
    const error = errors[field] ? null : publicTextFieldError(input[field] ?? '');
    if (error) errors[field] = error;
  }
  return errors;
}

type PublicField = 'title' | 'description' | 'pace' | 'terrain' | 'meeting_area' | 'organizer';

/** Fails with the first thing that is wrong. */
export function validateEventInput(
  input: EventInput,
  now = serverTime(),
  options?: InputOptions,
): void {
  // With no errors the list is empty, `error` is undefined and nothing is thrown.
  const [error] = Object.values(eventFieldErrors(input, now, options));
  if (error) throw new Error(error);
}
