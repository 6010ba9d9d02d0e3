import { randomUUID } from 'node:crypto';

import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import WebSocket from 'ws';

import { isRecord } from '../http';
import { phoneError } from './errors';

/** A Supabase project, reached with its service key. */
export interface Project {
  readonly url: string;
  readonly serviceKey: string;
  readonly fetch?: typeof fetch;
}

export interface SessionTokens {
  readonly access_token: string;
  readonly refresh_token: string;
}

export function connect({ url, serviceKey, fetch }: Project): SupabaseClient {
  return createClient(url, serviceKey, {
    auth: { persistSession: false, autoRefreshToken: false, detectSessionInUrl: false },
    global: fetch ? { fetch } : {},
    realtime: { transport: WebSocket as never },
  });
}

/** Calls a function that only the service may call. */
export async function callService(
  service: SupabaseClient,
  name: string,
  parameters: Record<string, unknown> = {},
): Promise<unknown> {
  const { data, error } = await service.rpc(name, parameters);
  if (error) throw new Error(`${name}: ${error.message}`);
  return data;
}

/** Whose token it is; null when it is no longer valid. Fails when nobody can tell now. */
export async function accountOfToken(
  service: SupabaseClient,
  accessToken: string | null,
): Promise<string | null> {
  if (!accessToken) return null;
  const { data, error } = await service.auth.getUser(accessToken);
  if (data.user) return data.user.id;
  if (error?.status && error.status < 500 && error.status !== 429) return null;
  throw error ?? new Error('The token was not checked');
}

interface Account {
  readonly id: string;
  readonly email: string | null;
}

/** One-time links sign riders in, and links need an address. No mail ever goes there. */
const newAddress = () => `${randomUUID()}@phone.invalid`;

async function findAccount(service: SupabaseClient, phone: string): Promise<Account | null> {
  const data = await callService(service, 'phone_account', { p_phone: phone });
  return isRecord(data)
    ? { id: String(data.id), email: data.email ? String(data.email) : null }
    : null;
}

async function findOrCreateAccount(service: SupabaseClient, phone: string): Promise<Account> {
  const known = await findAccount(service, phone);
  if (known) return known;
  const email = newAddress();
  const { data, error } = await service.auth.admin.createUser({
    phone,
    phone_confirm: true,
    email,
    email_confirm: true,
  });
  if (data.user) return { id: data.user.id, email };
  // Two answers to one call may both try to create the account.
  const other = error?.code === 'phone_exists' ? await findAccount(service, phone) : null;
  if (other) return other;
  throw error ?? new Error('The account was not created');
}

async function openSession(project: Project, account: Account): Promise<SessionTokens> {
  const service = connect(project);
  let { email } = account;
  if (!email) {
    email = newAddress();
    const { error } = await service.auth.admin.updateUserById(account.id, {
      email,
      email_confirm: true,
    });
    if (error) throw error;
  }
  const link = await service.auth.admin.generateLink({ type: 'magiclink', email });
  if (link.error) throw link.error;
  const { data, error } = await service.auth.verifyOtp({
    type: 'magiclink',
    token_hash: link.data.properties.hashed_token,
  });
  if (error) throw error;
  if (!data.session) throw new Error('The link gave no session');
  const { access_token, refresh_token } = data.session;
  return { access_token, refresh_token };
}

export async function signInByPhone(project: Project, phone: string): Promise<SessionTokens> {
  const service = connect(project);
  const account = await findOrCreateAccount(service, phone);
  const { data, error } = await service.auth.admin.getUserById(account.id);
  if (error) throw error;
  if (!data.user.phone_confirmed_at) {
    const change = await service.auth.admin.updateUserById(account.id, { phone_confirm: true });
    if (change.error) throw change.error;
  }
  return openSession(project, account);
}

/** Gives a signed-in account its number; another account's number stays where it is. */
export async function confirmPhone(
  project: Project,
  accountId: string,
  phone: string,
): Promise<SessionTokens> {
  const service = connect(project);
  const owner = await findAccount(service, phone);
  if (owner && owner.id !== accountId) throw phoneError('VERIFICATION_FAILED');
  const { data, error } = await service.auth.admin.updateUserById(accountId, {
    phone,
    phone_confirm: true,
  });
  if (error?.code === 'phone_exists' || error?.code === 'user_not_found') {
    throw phoneError('VERIFICATION_FAILED');
  }
  if (error) throw error;
  return openSession(project, { id: accountId, email: data.user.email || null });
}
