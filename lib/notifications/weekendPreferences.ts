import { callBackend } from '@/lib/account/callBackend';
import { isRecord } from '@/lib/backend/record';

/** The weekly list of races. */
export interface WeekendPreferences {
  scope: 'local' | 'national';
  enabled: boolean;
  timezone: string | null;
}

/** What to save; null, like what is left out, leaves it as it is. */
export type OptionsOf<Preferences> = {
  [Name in keyof Preferences]?: Preferences[Name] | null;
} & {
  /** This phone's push token. */
  token?: string | null;
};

/** Each option that is there, under the name of the server's argument. */
export function optionArguments(options: object): Record<string, unknown> {
  const given = Object.entries(options).filter(([, value]) => value !== undefined);
  return Object.fromEntries(given.map(([name, value]) => [`p_${name}`, value]));
}

export function isTimezone(value: unknown): value is string | null {
  return value === null || typeof value === 'string';
}

function parseWeekendPreferences(answer: unknown): WeekendPreferences {
  const isValid =
    isRecord(answer) &&
    (answer.scope === 'local' || answer.scope === 'national') &&
    typeof answer.enabled === 'boolean' &&
    isTimezone(answer.timezone);
  if (!isValid) throw new Error('Не удалось прочитать настройки подборки');
  return answer as unknown as WeekendPreferences;
}

/** Saves the given options and answers all. */
export function weekendPreferences(
  accountId: string,
  options: OptionsOf<WeekendPreferences> = {},
): Promise<WeekendPreferences> {
  return callBackend(
    'weekend_race_preferences_v2',
    { p_expected_owner: accountId, ...optionArguments(options) },
    parseWeekendPreferences,
    { owner: accountId, refusal: 'Аккаунт изменился' },
  );
}

/** News comes at the rider's own time of day. */
export function deviceTimezone(): string {
  return new Intl.DateTimeFormat().resolvedOptions().timeZone || 'Europe/Moscow';
}
