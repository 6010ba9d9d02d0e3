import { whileAccount } from '@/lib/account/accountGuard';
import { asAccount } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';
import { fieldsOf } from '@/lib/backend/record';
import { PUSH_PROJECT_ID } from '@/lib/config/settings';
import {
  getNotificationPermission,
  getPushToken,
  requestNotificationPermission,
} from '@/lib/platform/notifications';
import { secureStore } from '@/lib/platform/secureStore';
import { withinTime } from '@/lib/platform/timeLimit';

import { getLocalPushEnabled } from './localPushEnabled';
import { notificationPermissionAllowed, saveDefaultChannel } from './phoneNotifications';
import { recommendationPreferences } from './recommendationActivity';
import { deviceTimezone, weekendPreferences } from './weekendPreferences';

/*
 * Tells the server where this phone can be reached, and takes it back. Both may be asked for while the
 * other runs: the token that a rider leaves behind must not go on receiving what others write.
 */

const STORAGE_KEY = 'velq.push.registration';
/** The push service's own code would wait for a lost answer for good, and no later attempt begin. */
const TOKEN_MS = 30_000;

/** The token that this phone registered last, and for whom. */
interface PushRegistration {
  token: string;
  owner: string;
}

/** Every attempt that began before the latest revoke is void. */
let revokes = 0;
let registering: Promise<void> | null = null;
let known: PushRegistration | null = null;

const settled = (work: Promise<unknown> | null) => work?.catch(() => undefined);

async function assertProfile(accountId: string): Promise<void> {
  const own = supabase.from('profiles').select('id').eq('id', accountId).single();
  const id = await asAccount(own, (row) => fieldsOf(row).id, { owner: accountId });
  if (id !== accountId) throw new Error('Профиль для push недоступен');
}

function switchDevice({ token, owner }: PushRegistration, isActive: boolean): Promise<unknown> {
  const args = { p_token: token, p_active: isActive, p_expected_owner: owner };
  return callBackend('register_device', args, (answer) => answer, { owner, evenLate: true });
}

async function register(
  before: Promise<void> | null,
  registration: PushRegistration,
  isCurrent: () => boolean,
): Promise<void> {
  await settled(before);
  if (!isCurrent()) return;
  if ((await switchDevice(registration, true)) !== true) {
    throw new Error('Не удалось сохранить push-токен');
  }
  // Also when a revoke waits by now, or the account has changed: the next revoke must find the token.
  known = registration;
  await secureStore.setItem(STORAGE_KEY, JSON.stringify(registration));
  const { token, owner } = registration;
  const options = { token, timezone: deviceTimezone() };
  if (isCurrent()) await settled(weekendPreferences(owner, options));
  if (isCurrent()) await settled(recommendationPreferences(owner, options));
}

/**
 * Lets the server reach this phone. Answers the token, or null when the rider wants no pushes, the
 * phone doesn't allow them, or the account has changed.
 */
export async function registerPushToken(
  accountId: string,
  options: { requestPermission?: boolean } = {},
): Promise<string | null> {
  const isAccount = whileAccount(accountId);
  const before = revokes;
  const isCurrent = () => isAccount() && revokes === before;
  if (!isCurrent()) return null;

  const isWanted = (await getLocalPushEnabled(accountId)) !== false;
  if (!isCurrent()) return null;
  if (!isWanted) {
    await revokePushToken();
    return null;
  }
  await saveDefaultChannel();
  if (!isCurrent()) return null;
  let permission = await getNotificationPermission();
  if (!isCurrent()) return null;
  if (!notificationPermissionAllowed(permission) && options.requestPermission !== false) {
    permission = await requestNotificationPermission();
    if (!isCurrent()) return null;
  }
  if (!notificationPermissionAllowed(permission)) {
    await revokePushToken();
    console.warn('[Push] Разрешение не получено');
    return null;
  }
  const token = await withinTime(TOKEN_MS, getPushToken(PUSH_PROJECT_ID), (): never => {
    throw new Error('push_token_timeout');
  });
  if (!isCurrent()) return null;
  await assertProfile(accountId);
  if (!isCurrent()) return null;

  const step = register(registering, { token, owner: accountId }, isCurrent);
  registering = step;
  try {
    await step;
  } finally {
    if (registering === step) registering = null;
  }
  return isCurrent() ? token : null;
}

async function readRegistration(): Promise<PushRegistration | null> {
  const text = await secureStore.getItem(STORAGE_KEY);
  return text ? (JSON.parse(text) as PushRegistration) : null;
}

/** Before a sign-out: the server must stop sending this account's pushes to the phone. */
export async function revokePushToken(): Promise<void> {
  revokes += 1;
  await settled(registering);
  const registration = known ?? (await readRegistration());
  known = null;
  if (!registration || registration.owner !== getSocialAuthIdentity()) return;
  await switchDevice(registration, false);
  await secureStore.removeItem(STORAGE_KEY);
}

/** For the purge of a deleted account: its phones are unknown to the server by then. */
export async function purgePushRegistration(accountId: string): Promise<void> {
  await settled(registering);
  const registration = known ?? (await readRegistration());
  if (registration?.owner !== accountId) return;
  known = null;
  await secureStore.removeItem(STORAGE_KEY);
}
