import { asciiJson } from '@/lib/exploration/asciiJson';
import { createComputeClient } from '@/lib/exploration/compute/client';
import { KERNEL_CODE } from '@/lib/exploration/compute/kernelCode';
import { COMPUTE_UNAVAILABLE } from '@/lib/exploration/compute/protocol';
import { createComputeTransport } from '@/lib/exploration/compute/transport';

import { callService, connect, type Project } from '../phone/accounts';
import { startWorker, type Worker } from '../worker';
import { exploreAccount, type DueAccount } from './account';
import { readShippedCatalog } from './catalog';
import { startNodeRuntime } from './nodeRuntime';

const REST_MS = 30_000;
/** All riders share one job. Rides that were worked out by then are kept for the next attempt. */
const MOST_MS = 600_000;
const FAILED = 'Сервер пока не смог пересчитать историю. Он повторит попытку.';

/**
 * Computes what riders have explored, with the phones' own code on a thread of its own, for as long
 * as it runs. One for each database is enough.
 */
export function startExplorationJob(project: Project): Worker {
  const service = connect(project);
  const startComputing = () =>
    createComputeClient(createComputeTransport(startNodeRuntime, async () => KERNEL_CODE));
  let compute = startComputing();
  const catalog = readShippedCatalog();
  let isCatalogKnown = false;

  return startWorker('Exploration', REST_MS, async (guard) => {
    if (!isCatalogKnown) {
      const text = { p_catalog: asciiJson(catalog) };
      await callService(service, 'exploration_publish_catalog', text);
      isCatalogKnown = true;
    }
    const due = (await callService(service, 'exploration_next_account')) as DueAccount | null;
    if (!due) return false;
    const end = Date.now() + MOST_MS;
    const guardInTime = () => {
      guard();
      if (Date.now() > end) throw new Error('It takes too long');
    };
    try {
      await exploreAccount(service, compute, catalog, due, guardInTime);
    } catch (error) {
      guard();
      const { message } = error as Error;
      console.error('[Exploration]', due.id, message);
      // The thread has ended over this account, and the catalog with it.
      if (message === COMPUTE_UNAVAILABLE) compute = startComputing();
      const postponed = { p_account: due.id, p_error: FAILED };
      await callService(service, 'exploration_postpone', postponed);
    }
    return true;
  });
}
