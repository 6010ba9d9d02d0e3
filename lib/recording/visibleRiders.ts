import { whileAccount } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { serverTime } from '@/lib/time/serverTime';

/* Riders who show themselves on the map. Whoever can't be confirmed is taken off it. */

interface VisibleRiderRow {
  id: string;
  name: string;
  avatar_url: string | null;
  lat: number;
  lng: number;
  measured_at: string;
  expires_at: string;
}

export interface VisibleRider {
  id: string;
  name: string;
  avatarUrl: string | null;
  lat: number;
  lng: number;
  /** When the position was measured, as ISO-8601 text. */
  updatedAt: string;
  isStale: boolean;
}

const POLL_MS = 30_000;
const OLDEST_MS = 120_000;

export function unexpiredRiders(
  rows: readonly VisibleRiderRow[],
  now = serverTime(),
): VisibleRiderRow[] {
  return rows.filter(
    (row) => Date.parse(row.expires_at) > now && Date.parse(row.measured_at) > now - OLDEST_MS,
  );
}

/** Whether the same riders stand where they stood; their order is nobody's concern. */
function isSameList(list: readonly VisibleRider[], before: readonly VisibleRider[]): boolean {
  const known = new Map(before.map((rider) => [rider.id, JSON.stringify(rider)]));
  return (
    list.length === before.length &&
    list.every((rider) => known.get(rider.id) === JSON.stringify(rider))
  );
}

/**
 * Hands over the whole list whenever it changes, and an empty one at the end. It is for the account
 * of the moment: after a change of the account, subscribe anew.
 */
export function subscribeToRiders(listener: (riders: VisibleRider[]) => void): () => void {
  const accountId = getSocialAuthIdentity();
  const isSameAccount = accountId ? whileAccount(accountId) : () => false;
  let rows: VisibleRiderRow[] = [];
  let shown: VisibleRider[] | null = null;
  let isStopped = false;
  let isPolling = false;

  const handOver = () => {
    if (isStopped) return;
    if (!isSameAccount()) rows = [];
    const riders = unexpiredRiders(rows, serverTime()).map((row) => ({
      id: row.id,
      name: row.name,
      avatarUrl: row.avatar_url,
      lat: row.lat,
      lng: row.lng,
      updatedAt: row.measured_at,
      isStale: false,
    }));
    if (shown && isSameList(riders, shown)) return;
    shown = riders;
    listener(riders);
  };

  const poll = async () => {
    if (!isStopped && !isPolling && isSameAccount()) {
      isPolling = true;
      rows = await callBackend(
        'geo_visible_riders',
        {},
        (data) => (data as VisibleRiderRow[] | null) ?? [],
      ).catch(() => []);
      isPolling = false;
    }
    handOver();
  };

  void poll();
  const stops = [
    every(POLL_MS, () => void poll()),
    every(1000, handOver),
    subscribeAppActivity((activity) => {
      if (activity === 'active') void poll();
    }),
  ];
  return () => {
    if (isStopped) return;
    isStopped = true;
    for (const stop of stops) stop();
    listener([]);
  };
}
