/*
 * Makes one transport and one client when the module loads, so that its importers share one
 * runtime; the kernel's code is imported when that runtime starts.
 */
import { startBackgroundRuntime } from '@/lib/platform/backgroundRuntime';

import { createComputeClient } from './client';
import { createComputeTransport } from './transport';

export const computeTransport = createComputeTransport(
  startBackgroundRuntime,
  async () => (await import('./kernelCode')).KERNEL_CODE,
);

export const { deriveActivityInBackground, buildSnapshotInBackground, buildMaskInBackground } =
  createComputeClient(computeTransport);
