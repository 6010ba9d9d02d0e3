import { getSocialAuthIdentity } from '@/lib/account/identity';
import { invalidateEventData } from '@/lib/events/eventRevision';
import { randomUuid } from '@/lib/platform/crypto';

import { call } from './api';

export type GuideAction =
  | 'profile_save_submit'
  | 'profile_show'
  | 'profile_hide'
  | 'program_save'
  | 'program_hide'
  | 'trip_save'
  | 'trip_recruitment'
  | 'trip_cancel'
  | 'leader_invite'
  | 'leader_decide'
  | 'apply'
  | 'application_decide'
  | 'application_cancel'
  | 'request_create'
  | 'request_dates'
  | 'request_close'
  | 'offer_save'
  | 'offer_accept';

export interface GuideCommand {
  /** The server carries out each key once; a repeat answers as the first time did. */
  key: string;
  action: GuideAction;
  /** The record that it is about; a new one gets its id here. */
  id: string;
  input: object;
  /** The revision of that record which the rider saw; null for a new one. */
  revision: number | null;
}

export interface CommandResult {
  id: string;
}

/** Trips are events, and whoever has a place there takes part. */
const CHANGES_EVENTS = /^(trip|leader|application|offer_accept)/;

export async function execute(command: GuideCommand): Promise<CommandResult> {
  const result = await call<CommandResult>('guide_command', {
    p_command: command.key,
    p_action: command.action,
    p_id: command.id,
    p_input: command.input,
    p_expected_revision: command.revision,
    p_expected_owner: getSocialAuthIdentity(),
  });
  if (CHANGES_EVENTS.test(command.action)) invalidateEventData();
  return result;
}

export interface CommandKey {
  payload: string;
  key: string;
}

/** The same content keeps its key, other content gets a new one. */
export function commandKey(previous: CommandKey | null, payload: string): CommandKey {
  return previous?.payload === payload ? previous : { payload, key: randomUuid() };
}

/** What was refused is over; after any other failure nobody knows what the server has done. */
export function isRefused(error: unknown): boolean {
  const code = (error as { code?: unknown } | null)?.code;
  return typeof code === 'string' && /^(P0001|22|23|42501)/.test(code);
}
