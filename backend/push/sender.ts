import { connect, type Project } from '../phone/accounts';
import type { PushService } from './pushService';
import { readReceipts, sendPushes } from './sendPushes';

const PAUSE_MS = 1000;
const RECEIPTS_EVERY_MS = 5 * 60_000;

export interface Sender {
  /** There is something new: it goes out at once. */
  wake(): void;
  /** Resolves when the last request has ended. */
  stop(): Promise<void>;
}

/** Sends pushes for as long as it runs. Several at once share the work. */
export function startSender(project: Project, service: PushService): Sender {
  const server = connect(project);
  let isStopped = false;
  let isWanted = false;
  let endPause = () => {};
  let receiptsAt = 0;

  const pause = () =>
    new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, PAUSE_MS);
      endPause = () => {
        clearTimeout(timer);
        resolve();
      };
    });

  async function run(): Promise<void> {
    while (!isStopped) {
      isWanted = false;
      try {
        await sendPushes(server, service);
        if (Date.now() >= receiptsAt) {
          receiptsAt = Date.now() + RECEIPTS_EVERY_MS;
          await readReceipts(server, service);
        }
      } catch (error) {
        if (!isStopped) console.error('[Push]', (error as Error).message);
      }
      if (!isStopped && !isWanted) await pause();
    }
  }
  const running = run();

  return {
    wake() {
      isWanted = true;
      endPause();
    },
    stop() {
      isStopped = true;
      endPause();
      return running;
    },
  };
}
