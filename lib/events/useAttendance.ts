import { useRef } from 'react';

import { useSocialAuthIdentity, type AccountIdentity } from '@/lib/account/identity';
import { createScopedQueryCache } from '@/lib/backend/queries';
import { useQuery } from '@/lib/backend/useQuery';

import {
  attendanceError,
  attendanceKey,
  getAttendance,
  type AttendanceRecord,
  type AttendanceRow,
  type AttendanceTarget,
} from './attendance';
import { readCurrent } from './eventRevision';

const POLL_MS = 30_000;
const NO_ROWS: AttendanceRecord = {};

/** Shared by all screens: the order of the targets makes no difference. Old at the next poll. */
const cache = createScopedQueryCache<AttendanceRecord>(POLL_MS - 5000);

function signatureOf(targets: readonly AttendanceTarget[]): string {
  const keys = [...new Set(targets.map(attendanceKey))].sort();
  return JSON.stringify(keys);
}

function targetsOf(signature: string): AttendanceTarget[] {
  return (JSON.parse(signature) as string[]).map((key) => {
    const colon = key.indexOf(':');
    return { kind: key.slice(0, colon) as AttendanceTarget['kind'], id: key.slice(colon + 1) };
  });
}

interface Attendance {
  /** By `attendanceKey`; empty until it is known, and for whoever isn't signed in. */
  rows: AttendanceRecord;
  loading: boolean;
  /** In the rider's words; empty when all is well. */
  error: string;
  /** Reads at once, and answers what came; nothing when that failed. */
  load: () => Promise<AttendanceRecord | undefined>;
  identity: AccountIdentity;
  get: (target: AttendanceTarget) => AttendanceRow | undefined;
}

/** Who goes to these races and events, kept fresh while the screen is seen. */
export function useAttendance(targets: readonly AttendanceTarget[], enabled = true): Attendance {
  const identity = useSocialAuthIdentity();
  const signature = signatureOf(targets);
  const answered = useRef<AttendanceRecord>(undefined);
  const query = useQuery(
    enabled && identity ? signature : null,
    async (signal, isReload) => {
      answered.current = undefined;
      const read = (ended: AbortSignal) => getAttendance(targetsOf(signature), ended);
      answered.current = await readCurrent(cache, [signature], read, { signal, force: isReload });
      return answered.current;
    },
    { everyMs: POLL_MS },
  );
  const rows = query.data ?? NO_ROWS;
  return {
    rows,
    loading: query.isLoading || query.isRefreshing,
    error: query.error ? attendanceError(query.error) : '',
    async load() {
      await query.reload();
      return answered.current;
    },
    identity,
    get: (target) => rows[attendanceKey(target)],
  };
}
