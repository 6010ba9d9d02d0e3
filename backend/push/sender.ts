import { connect, type Project } from '../phone/accounts';
import { startWorker, type Worker } from '../worker';
import type { PushService } from './pushService';
import { readReceipts, sendPushes } from './sendPushes';

const REST_MS = 1000;
const RECEIPTS_EVERY_MS = 5 * 60_000;

/** Sends pushes for as long as it runs. Several at once share the work. */
export function startSender(project: Project, service: PushService): Worker {
  const server = connect(project);
  let receiptsAt = 0;
  return startWorker('Push', REST_MS, async () => {
    await sendPushes(server, service);
    if (Date.now() >= receiptsAt) {
      receiptsAt = Date.now() + RECEIPTS_EVERY_MS;
      await readReceipts(server, service);
    }
    return false;
  });
}
