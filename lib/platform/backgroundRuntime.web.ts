import type { RuntimeMessage, StartBackgroundRuntime } from './backgroundRuntime.types';

export type * from './backgroundRuntime.types';

const LISTEN = `
  addEventListener('message', ({ data }) => receiveMessage(data, (answer) => postMessage(answer)));
`;

export const startBackgroundRuntime: StartBackgroundRuntime = ({
  name,
  code,
  onMessage,
  onFailure,
}) => {
  const address = URL.createObjectURL(new Blob([code, LISTEN], { type: 'text/javascript' }));
  const worker = new Worker(address, { name });
  worker.addEventListener('message', ({ data }: MessageEvent<RuntimeMessage>) => onMessage(data));
  worker.addEventListener('error', onFailure);
  return { send: (message) => worker.postMessage(message) };
};
