import { whileAccount } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { isRecord } from '@/lib/backend/record';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { takeTurns } from '@/lib/platform/turns';

import { storeLocalPushEnabled } from './localPushEnabled';

/** What the rider wants to be told, on all phones. */
export interface NotificationPreferences {
  push_enabled: boolean;
  /** New outings and races in the rider's home area. */
  events_enabled: boolean;
  /** One or two, of those outings and races. */
  disciplines: ('enduro' | 'mx')[];
}

type Patch = Partial<NotificationPreferences>;

const ACCOUNT_CHANGED_TEXT = 'Аккаунт изменился.';

const isSwitch = (value: unknown) => typeof value === 'boolean';

function isDisciplines(value: unknown): value is NotificationPreferences['disciplines'] {
  if (!Array.isArray(value) || value.length === 0) return false;
  return (
    new Set(value).size === value.length &&
    value.every((item) => item === 'enduro' || item === 'mx')
  );
}

const CHECKS: Readonly<Record<keyof NotificationPreferences, (value: unknown) => boolean>> = {
  push_enabled: isSwitch,
  events_enabled: isSwitch,
  disciplines: isDisciplines,
};

function isKnownKey(key: string): key is keyof NotificationPreferences {
  return Object.hasOwn(CHECKS, key);
}

function parsePreferences(answer: unknown): NotificationPreferences {
  const keys = Object.keys(CHECKS).filter(isKnownKey);
  if (!isRecord(answer) || !keys.every((key) => CHECKS[key](answer[key]))) {
    throw new Error('Не удалось прочитать настройки уведомлений.');
  }
  const { push_enabled, events_enabled, disciplines } =
    answer as unknown as NotificationPreferences;
  return { push_enabled, events_enabled, disciplines: [...disciplines] };
}

const saveInTurn = takeTurns();
/** Grows as a save begins and as it ends: a read that saw either may bring an older switch. */
let writes = 0;
let savesInFlight = 0;

async function ask(accountId: string, patch?: Patch): Promise<NotificationPreferences> {
  const isCurrent = whileAccount(accountId);
  const assertCurrent = () => {
    if (!isCurrent()) throw new Error(ACCOUNT_CHANGED_TEXT);
  };
  assertCurrent();
  const endSave = patch && beginSave();
  const before = writes;
  const args = { p_expected_owner: accountId, ...(patch && { p_patch: patch }) };
  const options = { owner: accountId, refusal: ACCOUNT_CHANGED_TEXT };
  const answer = await callBackend(
    'notification_preferences',
    args,
    parsePreferences,
    options,
  ).finally(endSave);
  if (patch || (writes === before && savesInFlight === 0)) {
    await storeLocalPushEnabled(accountId, answer.push_enabled);
    assertCurrent();
  }
  return answer;
}

function beginSave(): () => void {
  writes += 1;
  savesInFlight += 1;
  return () => {
    writes += 1;
    savesInFlight -= 1;
  };
}

/** Reads the switches, and lets this phone follow the one for pushes. */
export function getNotificationPreferences(accountId: string): Promise<NotificationPreferences> {
  return ask(accountId);
}

/** Changes one to three of the switches and answers all of them. Saves follow each other. */
export async function saveNotificationPreferences(
  accountId: string,
  patch: Patch,
): Promise<NotificationPreferences> {
  const keys = Object.keys(patch);
  if (keys.length === 0 || !keys.every(isKnownKey)) {
    throw new Error('Неизвестная настройка уведомлений.');
  }
  if (!keys.filter(isKnownKey).every((key) => CHECKS[key](patch[key]))) {
    throw new Error('Проверьте настройку уведомлений.');
  }
  const isCurrent = whileAccount(accountId);
  return saveInTurn(() => {
    if (!isCurrent()) throw new Error(ACCOUNT_CHANGED_TEXT);
    return ask(accountId, patch);
  });
}

/** Until then a read may bring what a running save is about to change. */
export function whenPreferencesSaved(): Promise<void> {
  return saveInTurn(async () => {});
}

/** Looks at the switches at each return to the app: another phone may have changed them. */
export function startNotificationPreferences(accountId: string): () => void {
  const isAccount = whileAccount(accountId);
  let isStopped = false;
  let isReading = false;
  const refresh = async () => {
    if (isStopped || isReading || !isAccount() || getAppActivity() !== 'active') return;
    isReading = true;
    await getNotificationPreferences(accountId).catch(() => undefined);
    isReading = false;
  };
  void refresh();
  const unsubscribe = subscribeAppActivity(() => void refresh());
  return () => {
    isStopped = true;
    unsubscribe();
  };
}
