import { steadyTime, wallTime } from '@/lib/platform/clock';

/*
 * What time it is, by the server. A phone's own clock may run hours ahead or behind, and somebody may
 * set it while the app is open: compared with it, an offer of the server is over before it has begun.
 */

/** An answer that took longer may have waited in a phone that slept. */
const LONGEST_WAY_MS = 10_000;

const readClocks = () => ({ wall: wallTime(), steady: steadyTime() });

let heard: { server: number; wall: number; steady: number } | null = null;
const listeners = new Set<() => void>();

/** One of the clocks stands still while the phone sleeps, the other falls behind when it is set back. */
function msSince(clocks: { wall: number; steady: number }): number {
  return Math.max(wallTime() - clocks.wall, Math.round(steadyTime() - clocks.steady));
}

/** Now, in epoch ms. Before the server's first answer it is what the phone's clock shows. */
export function serverTime(): number {
  return heard ? heard.server + msSince(heard) : wallTime();
}

/** By how much the phone's clock runs ahead; null before the server's first answer. */
export function clockLead(): number | null {
  return heard && wallTime() - serverTime();
}

/** What an earlier run of the app has learned counts until the server answers this one. */
export function assumeClockLead(ms: number): void {
  heard ??= { server: wallTime() - ms, ...readClocks() };
}

/** Sends a request and learns the time from its answer. It must come from the server, not from a cache. */
export async function hearServerTime(send: () => Promise<Response>): Promise<Response> {
  const sent = readClocks();
  const response = await send();
  const wayMs = msSince(sent);
  const date = Date.parse(response.headers.get('date') ?? '');
  if (Number.isNaN(date) || wayMs > LONGEST_WAY_MS) return response;
  const before = serverTime();
  // The header leaves out the milliseconds. Whatever it allows is right, so that the time stands firm.
  const server = Math.min(Math.max(before, date), date + 1000 + wayMs);
  if (!heard || server !== before) heard = { server, ...readClocks() };
  if (server !== before) for (const listener of [...listeners]) listener();
  return response;
}

/** Called when the server's time turns out to be another one. */
export function subscribeServerTime(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
