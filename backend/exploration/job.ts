import { createComputeClient } from '@/lib/exploration/compute/client';
import { KERNEL_CODE } from '@/lib/exploration/compute/kernelCode';
import { createComputeTransport } from '@/lib/exploration/compute/transport';

import { callService, connect, type Project } from '../phone/accounts';
import { exploreAccount, type DueAccount } from './account';
import { catalogText, readShippedCatalog } from './catalog';
import { startNodeRuntime } from './nodeRuntime';

const PAUSE_MS = 30_000;
const FAILED = 'Сервер пока не смог пересчитать историю. Он повторит попытку.';

export interface ExplorationJob {
  /** Some rides have changed. */
  wake(): void;
  /** Resolves when the last request has ended. */
  stop(): Promise<void>;
}

/**
 * Computes what riders have explored, with the phones' own code on a thread of its own, for as long
 * as it runs. One for each database is enough.
 */
export function startExplorationJob(project: Project): ExplorationJob {
  const service = connect(project);
  const compute = createComputeClient(
    createComputeTransport(startNodeRuntime, async () => KERNEL_CODE),
  );
  let isStopped = false;
  let isWanted = false;
  let endPause = () => {};

  const pause = () =>
    new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, PAUSE_MS);
      endPause = () => {
        clearTimeout(timer);
        resolve();
      };
    });

  const guard = () => {
    if (isStopped) throw new Error('The job ends');
  };

  async function exploreAll(): Promise<void> {
    const catalog = readShippedCatalog();
    await callService(service, 'exploration_publish_catalog', {
      p_catalog: catalogText(catalog),
    });
    while (!isStopped) {
      isWanted = false;
      const due = (await callService(service, 'exploration_next_account')) as DueAccount | null;
      if (!due) {
        if (!isWanted) await pause();
        continue;
      }
      try {
        await exploreAccount(service, compute, catalog, due, guard);
      } catch (error) {
        if (isStopped) return;
        console.error('[Exploration]', due.id, (error as Error).message);
        const postponed = { p_account: due.id, p_error: FAILED };
        await callService(service, 'exploration_postpone', postponed);
      }
    }
  }

  async function run(): Promise<void> {
    while (!isStopped) {
      try {
        await exploreAll();
      } catch (error) {
        if (isStopped) return;
        console.error('[Exploration]', (error as Error).message);
        await pause();
      }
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
