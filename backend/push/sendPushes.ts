import type { SupabaseClient } from '@supabase/supabase-js';

import { callService } from '../phone/accounts';
import type { Outcome, Push, PushService } from './pushService';

/** The push service takes so many in one request. */
const PUSHES = 100;
const RECEIPTS = 300;
const LONGEST_REQUEST_MS = 15_000;

/** A request that hangs must not hold up a cry for help that comes after it. */
async function inTime<Result>(work: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The push service is silent')), LONGEST_REQUEST_MS);
  });
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}

async function handOver(
  service: PushService,
  pushes: readonly Push[],
): Promise<readonly Outcome[]> {
  try {
    return await inTime(service.send(pushes));
  } catch (error) {
    console.error('[Push]', (error as Error).message);
    return pushes.map(() => ({ outcome: 'later' }));
  }
}

/** Sends what is due, the most urgent first, and answers how many got through. */
export async function sendPushes(server: SupabaseClient, service: PushService): Promise<number> {
  let sent = 0;
  for (;;) {
    const pushes = (await callService(server, 'pushes_due', { p_limit: PUSHES })) as Push[];
    if (pushes.length === 0) return sent;
    const outcomes = await handOver(service, pushes);
    await callService(server, 'pushes_handed_over', {
      p_results: pushes.map(({ notification, token }, index) => ({
        notification,
        token,
        ...outcomes[index],
      })),
    });
    sent += outcomes.filter(({ outcome }) => outcome === 'sent').length;
    // Whoever failed is due again later. The others can wait for that, too.
    if (outcomes.every(({ outcome }) => outcome === 'later')) return sent;
  }
}

/** Forgets the phones that no longer have the app. */
export async function readReceipts(server: SupabaseClient, service: PushService): Promise<void> {
  for (;;) {
    const tickets = (await callService(server, 'push_receipts_due', {
      p_limit: RECEIPTS,
    })) as string[];
    if (tickets.length === 0) return;
    const gone = await inTime(service.findGone(tickets));
    await callService(server, 'push_receipts_read', { p_tickets: tickets, p_gone: gone });
  }
}
