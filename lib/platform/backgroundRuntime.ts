import { createWorkletRuntime, scheduleOnRN, scheduleOnRuntime } from 'react-native-worklets';

import type {
  ReceiveMessage,
  RuntimeMessage,
  StartBackgroundRuntime,
} from './backgroundRuntime.types';

export type * from './backgroundRuntime.types';

/** Runs in the other runtime. What it throws would end the app. */
function deliver(
  code: string | null,
  message: RuntimeMessage | null,
  onMessage: (message: RuntimeMessage) => void,
  onFailure: () => void,
): void {
  'worklet';
  try {
    if (code !== null) (0, eval)(code);
    const { receiveMessage } = globalThis as unknown as { receiveMessage: ReceiveMessage };
    if (message) receiveMessage(message, (answer) => scheduleOnRN(onMessage, answer));
  } catch {
    scheduleOnRN(onFailure);
  }
}

export const startBackgroundRuntime: StartBackgroundRuntime = ({
  name,
  code,
  onMessage,
  onFailure,
}) => {
  const runtime = createWorkletRuntime({ name });
  scheduleOnRuntime(runtime, deliver, code, null, onMessage, onFailure);
  return {
    send: (message) => scheduleOnRuntime(runtime, deliver, null, message, onMessage, onFailure),
  };
};
