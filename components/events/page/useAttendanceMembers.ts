import { useRef, useState } from 'react';

import {
  getAttendanceMembers,
  MEMBERS_PAGE,
  type AttendanceMember,
  type AttendanceTarget,
} from '@/lib/events/attendance';

interface Members {
  rows: AttendanceMember[];
  /** Counts all that came, also who came twice. */
  received: number;
  more: boolean;
}

/** Keeps everybody where they first stood, with what came last. */
function mergeMembers(
  rows: readonly AttendanceMember[],
  page: readonly AttendanceMember[],
): AttendanceMember[] {
  const members = new Map([...rows, ...page].map((member) => [member.profile_id, member]));
  return [...members.values()];
}

/** Who says in public that they go, page by page and only when asked for. */
export function useAttendanceMembers(target: AttendanceTarget) {
  const [members, setMembers] = useState<Members>();
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState<unknown>(null);
  const running = useRef<object>(null);

  return {
    rows: members?.rows ?? [],
    more: members?.more ?? false,
    /** Stays so when more of them can't be loaded. */
    isOpen: !!members,
    /** Asked for at least once since the last `clear`. */
    isKnown: !!members || !!error,
    loading,
    error,

    async load(isFirst = true): Promise<void> {
      if (running.current) return;
      const run = {};
      running.current = run;
      setLoading(true);
      setError(null);
      const start = isFirst ? 0 : (members?.received ?? 0);
      try {
        const page = await getAttendanceMembers(target, start);
        if (running.current !== run) return;
        setMembers({
          rows: mergeMembers(isFirst ? [] : (members?.rows ?? []), page),
          received: start + page.length,
          more: page.length === MEMBERS_PAGE,
        });
      } catch (failure) {
        if (running.current === run) setError(failure);
      }
      if (running.current !== run) return;
      running.current = null;
      setLoading(false);
    },

    /** What is still on its way is no longer wanted either. */
    clear(): void {
      running.current = null;
      setMembers(undefined);
      setLoading(false);
      setError(null);
    },
  };
}

export type AttendanceMembers = ReturnType<typeof useAttendanceMembers>;
