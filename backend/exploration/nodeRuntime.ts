import { Worker } from 'node:worker_threads';

import type { RuntimeMessage, StartBackgroundRuntime } from '@/lib/exploration/compute/transport';

const LISTEN = `
  const { parentPort } = require('node:worker_threads');
  parentPort.on('message', (data) =>
    receiveMessage(data, (answer) => parentPort.postMessage(answer)));
`;

/** The same as on phones and in browsers. The process doesn't wait for it when it ends. */
export const startNodeRuntime: StartBackgroundRuntime = ({ name, code, onMessage, onFailure }) => {
  const worker = new Worker(code + LISTEN, { eval: true, name });
  worker.on('message', (message: RuntimeMessage) => onMessage(message));
  worker.on('error', onFailure);
  worker.unref();
  return { send: (message) => worker.postMessage(message) };
};
