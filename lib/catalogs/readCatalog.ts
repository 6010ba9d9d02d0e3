import { supabase } from '@/lib/backend/client';
import { isRecord } from '@/lib/backend/record';

import type { CatalogKind } from './catalogVersion';

interface Answer {
  data: unknown;
  error: unknown;
}

/** Calls one function of the backend. */
type Call = (name: string, args?: Record<string, string>) => PromiseLike<Answer>;

/** The backend is older than the function for races. */
export function isMissingRaceReadRpc(error: unknown): boolean {
  return isRecord(error) && (error.code === 'PGRST202' || error.code === '42883');
}

/** `legacy` when an older backend answered, whose calendar may lack races. */
export async function readRaceCatalog(
  call: Call,
  allowLegacy = true,
): Promise<Answer & { legacy: boolean }> {
  const answer = await call('read_mobile_races');
  if (!allowLegacy || !isMissingRaceReadRpc(answer.error)) return { ...answer, legacy: false };
  return { ...(await call('read_mobile_catalog', { p_kind: 'races' })), legacy: true };
}

/** The catalog as the backend has it now, unchecked; fails when it can't be had. */
export async function readCatalog(
  kind: CatalogKind,
  signal: AbortSignal,
): Promise<{ data: unknown; legacy: boolean }> {
  const call: Call = (name, args) => supabase.rpc(name, args).abortSignal(signal);
  const { data, error, legacy } =
    kind === 'races'
      ? await readRaceCatalog(call)
      : { ...(await call('read_mobile_catalog', { p_kind: kind })), legacy: false };
  if (error) throw error;
  return { data, legacy };
}
