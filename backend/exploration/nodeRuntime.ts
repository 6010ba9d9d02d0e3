import { Worker } from 'node:worker_threads';

import type { RuntimeMessage, StartBackgroundRuntime } from '@/lib/exploration/compute/transport';

/** It answers an empty message as soon as it can. */
const LISTEN = `
  const { parentPort } = require('node:worker_threads');
  parentPort.on('message', (data) => {
    if (data === null) parentPort.postMessage(null);
    else receiveMessage(data, (answer) => parentPort.postMessage(answer));
  });
`;

/**
 * The same as on phones and in browsers, but somebody's odd history neither takes all memory nor holds
 * up the others for ever: the thread then ends. The process doesn't wait for it when it ends.
 */
export const nodeRuntime =
  (megabytes: number, patienceMs: number): StartBackgroundRuntime =>
  ({ name, code, onMessage, onFailure }) => {
    const resourceLimits = { maxOldGenerationSizeMb: megabytes };
    const worker = new Worker(code + LISTEN, { eval: true, name, resourceLimits });
    let isAwake = true;
    const watch = setInterval(() => {
      if (!isAwake) void worker.terminate();
      isAwake = false;
      worker.postMessage(null);
    }, patienceMs);
    watch.unref();
    worker.on('message', (message: RuntimeMessage | null) => {
      isAwake = true;
      if (message) onMessage(message);
    });
    worker.on('error', () => {});
    worker.on('exit', () => {
      clearInterval(watch);
      onFailure();
    });
    worker.unref();
    return { send: (message) => worker.postMessage(message) };
  };

export const startNodeRuntime = nodeRuntime(2000, 120_000);
