/*
 * Carries requests to a background runtime and matches its answers to them by id. Each request
 * leaves an entry in `waiting`, which gathers the parts of a long result until the reply, an error
 * or a cancellation settles it. Messages share one promise of the runtime, so they leave in the
 * order in which they were given. If the runtime can't start or breaks down, all that wait fail,
 * and the next message starts another.
 */
import type {
  BackgroundRuntime,
  RuntimeMessage,
  StartBackgroundRuntime,
} from '@/lib/platform/backgroundRuntime.types';

import {
  COMPUTE_CANCELLED,
  COMPUTE_UNAVAILABLE,
  type ComputeCancellation,
  type ComputeOperation,
  type ComputeReply,
  type ComputeRequest,
  type ComputeResultPart,
  type ComputeTextPart,
} from './protocol';

export type { RuntimeMessage, StartBackgroundRuntime };

export interface ComputeTransport {
  /** `payload` is JSON, and so is the result, in parts. */
  request(
    operation: ComputeOperation,
    payload: string,
    catalogKey?: number,
    textKey?: number,
  ): { id: number; result: Promise<readonly string[]> };
  /** Sends the payload of a later request part by part, or null to take it back. */
  sendPart(textKey: number, part: string | null): void;
  cancel(id: number): void;
}

interface Waiting {
  parts: string[];
  resolve: (result: readonly string[]) => void;
  reject: (error: Error) => void;
}

/** Sends work to a runtime that starts with the first request and then stays. */
export function createComputeTransport(
  startRuntime: StartBackgroundRuntime,
  loadCode: () => Promise<string>,
): ComputeTransport {
  const waiting = new Map<number, Waiting>();
  let lastId = 0;
  let starting: Promise<BackgroundRuntime> | undefined;

  // The entry goes before its promise is settled, so each request ends once. A reply that comes
  // after a cancellation finds no entry and is dropped, as are late parts.
  function settle(id: number, end: (caller: Waiting) => void): void {
    const caller = waiting.get(id);
    waiting.delete(id);
    if (caller) end(caller);
  }

  const fail = (id: number, code: string) => settle(id, ({ reject }) => reject(new Error(code)));

  function giveUp(): void {
    // Forgotten first, so that a later request isn't tied to the failed runtime.
    starting = undefined;
    for (const id of [...waiting.keys()]) fail(id, COMPUTE_UNAVAILABLE);
  }

  async function start(): Promise<BackgroundRuntime> {
    return startRuntime({
      name: 'VELQ exploration',
      code: await loadCode(),
      onMessage(message) {
        // Parts and replies both carry an id; the field `part` tells them apart.
        if ('part' in message) {
          const { id, part } = message as ComputeResultPart;
          waiting.get(id)?.parts.push(part);
          return;
        }
        const { id, result, error } = message as ComputeReply;
        // The reply holds the end of the text, so it is added behind the parts that came before
        // it. A short result is a list of one.
        if (error !== null) fail(id, error);
        else settle(id, ({ parts, resolve }) => resolve([...parts, result!]));
      },
      onFailure: giveUp,
    });
  }

  function send(message: RuntimeMessage): void {
    // Also messages given while the runtime starts wait on this promise, in their order. Payloads
    // rely on it: the parts of a text have to arrive before the request that collects them.
    starting ??= start();
    starting.then((runtime) => runtime.send(message)).catch(giveUp);
  }

  return {
    request(operation, payload, catalogKey = 0, textKey = 0) {
      lastId += 1;
      const message: ComputeRequest = { id: lastId, operation, payload, catalogKey, textKey };
      const result = new Promise<readonly string[]>((resolve, reject) => {
        // Runs at once, within the constructor, so the entry is there before the message leaves
        // and an answer can't miss it.
        waiting.set(message.id, { parts: [], resolve, reject });
      });
      send(message);
      return { id: message.id, result };
    },
    sendPart(textKey, part) {
      send({ textKey, part } satisfies ComputeTextPart);
    },
    cancel(id) {
      // The caller is released at once; the message below merely spares the worker the rest.
      fail(id, COMPUTE_CANCELLED);
      const message: ComputeCancellation = { cancel: id };
      // A cancellation never starts a runtime, and one that can't be delivered is no failure of
      // its own, as the request has been rejected already.
      starting?.then((runtime) => runtime.send(message)).catch(() => {});
    },
  };
}
