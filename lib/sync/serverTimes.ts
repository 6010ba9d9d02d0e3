import { supabase } from '@/lib/backend/client';
import type { TrackPoint } from '@/lib/track/trackPoint';

import type { SyncRequest } from './uploadProtocol';

const PAGE = 1000;

/** A point's time as the server keeps it: in whole milliseconds. */
export function timeOf(point: TrackPoint): number {
  return Math.trunc(point.timestamp);
}

/** The times of the ride's points that the server has, in epoch ms. */
export async function readServerTimes(
  sessionId: string,
  request: SyncRequest,
): Promise<Set<number>> {
  const times = new Set<number>();
  let cursor: string | null = null;
  for (;;) {
    const page = await readPage(sessionId, cursor, request);
    for (const value of page) {
      const time = typeof value === 'string' ? Date.parse(value) : NaN;
      if (!Number.isNaN(time)) times.add(time);
    }
    if (page.length < PAGE) return times;

    const last = page[page.length - 1];
    if (typeof last !== 'string' || Number.isNaN(Date.parse(last)) || last === cursor) {
      throw new Error('[Sync] Некорректный курсор GPS');
    }
    cursor = last;
  }
}

/** Times in ascending order, from the one after `cursor` on, as the server writes them. */
async function readPage(
  sessionId: string,
  cursor: string | null,
  request: SyncRequest,
): Promise<unknown[]> {
  const { data, error } = await request((signal) => {
    const rows = supabase.from('track_points').select('recorded_at').eq('session_id', sessionId);
    return (cursor === null ? rows : rows.gt('recorded_at', cursor))
      .order('recorded_at')
      .limit(PAGE)
      .retry(false)
      .abortSignal(signal);
  });
  if (error) {
    throw new Error(`[Sync] Не удалось проверить уже загруженные точки: ${error.message}`);
  }
  return data.map((row: { recorded_at: unknown }) => row.recorded_at);
}
