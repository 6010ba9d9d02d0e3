import { asciiJson } from '@/lib/exploration/asciiJson';
import { createComputeClient } from '@/lib/exploration/compute/client';
import { KERNEL_CODE } from '@/lib/exploration/compute/kernelCode';
import { createComputeTransport } from '@/lib/exploration/compute/transport';

import { callService, connect, type Project } from '../phone/accounts';
import { startWorker, type Worker } from '../worker';
import { exploreAccount, type DueAccount } from './account';
import { readShippedCatalog } from './catalog';
import { startNodeRuntime } from './nodeRuntime';

const REST_MS = 30_000;
const FAILED = 'Сервер пока не смог пересчитать историю. Он повторит попытку.';

/**
 * Computes what riders have explored, with the phones' own code on a thread of its own, for as long
 * as it runs. One for each database is enough.
 */
export function startExplorationJob(project: Project): Worker {
  const service = connect(project);
  const compute = createComputeClient(
    createComputeTransport(startNodeRuntime, async () => KERNEL_CODE),
  );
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
    try {
      await exploreAccount(service, compute, catalog, due, guard);
    } catch (error) {
      guard();
      console.error('[Exploration]', due.id, (error as Error).message);
      const postponed = { p_account: due.id, p_error: FAILED };
      await callService(service, 'exploration_postpone', postponed);
    }
    return true;
  });
}
