/*
 * Receives messages in the background runtime and answers requests with the kernel's results.
 * Parts of long payloads are gathered by text key until their request takes them; catalogs arrive
 * as a header and batches of places, and later requests name them by key. A request is marked
 * active while it runs, which is when a cancellation can reach it. Its result leaves as JSON, in
 * parts if it is long, and the reply with the last part, or with an error code, ends it.
 */
import type { ReceiveMessage, RuntimeMessage } from '@/lib/platform/backgroundRuntime.types';

import { asciiJson } from '../asciiJson';
import { createExplorationKernel, type ExplorationKernel } from '../kernel/kernel';
import type { ExplorationTrack } from '../kernel/route';
import type {
  ExplorationActivity,
  ExplorationCatalog,
  ExplorationCoverage,
  ExplorationPlace,
  ExplorationSnapshot,
} from '../records';
import {
  CATALOG_MISSING,
  COMPUTE_CANCELLED,
  COMPUTE_FAILED,
  type ComputeCancellation,
  type ComputeReply,
  type ComputeRequest,
  type ComputeResultPart,
  type ComputeTextPart,
} from './protocol';

/*
 * What runs in the background runtime. `scripts/buildExplorationKernel` makes one text of it with the
 * whole kernel, so that nothing here may import what touches a device, a browser or Node.
 */

const PART_CHARACTERS = 128_000;
/** Parts that follow each other more closely may be handed over in one go. */
const BETWEEN_PARTS_MS = 4;

interface WorkerState {
  kernel: ExplorationKernel;
  /** At most the catalog that was sent last. */
  catalogs: Map<number, ExplorationCatalog>;
  /** Long payloads whose request hasn't come yet. */
  texts: Map<number, string[]>;
  /**
   * Requests to be stopped: the `check` of each looks for its id here.
   */
  cancelled: Set<number>;
  active: Set<number>;
}

const world = globalThis as unknown as {
  __velqExplorationWorker?: WorkerState;
  receiveMessage: ReceiveMessage;
};

function stateOfWorker(): WorkerState {
  // Made with the first message and kept on the global object, so that catalogs and texts outlive
  // the single message.
  return (world.__velqExplorationWorker ??= {
    kernel: createExplorationKernel(),
    catalogs: new Map(),
    texts: new Map(),
    cancelled: new Set(),
    active: new Set(),
  });
}

function keepPart({ texts }: WorkerState, { textKey, part }: ComputeTextPart): void {
  if (part === null) texts.delete(textKey);
  else texts.set(textKey, [...(texts.get(textKey) ?? []), part]);
}

function takePayload({ texts }: WorkerState, { payload, textKey }: ComputeRequest): unknown {
  const text = textKey === 0 ? payload : texts.get(textKey)!.join('');
  // The text is used once, so it's freed before parsing can fail. For a short payload, with key 0,
  // nothing is deleted.
  texts.delete(textKey);
  return JSON.parse(text);
}

interface SnapshotPayload {
  activities: ExplorationActivity[];
  previous: ExplorationSnapshot | null;
}

async function compute(
  state: WorkerState,
  request: ComputeRequest,
  check: () => void,
): Promise<unknown> {
  const { kernel, catalogs } = state;
  const { operation, catalogKey } = request;
  // Taken before the catalog is looked up, so that a request whose catalog is missing doesn't
  // leave its text behind.
  const payload = takePayload(state, request);
  if (operation === 'mask') return kernel.explorationFog(payload as ExplorationCoverage);
  if (operation === 'catalog-start') {
    // Just one catalog is held: a new one removes the last, and requests with the old key fail
    // from then on.
    catalogs.clear();
    // The header comes without places. The list has to be there for the appends to push to.
    catalogs.set(catalogKey, { ...(payload as ExplorationCatalog), places: [] });
    return null;
  }
  const catalog = catalogs.get(catalogKey);
  if (!catalog) throw new Error(CATALOG_MISSING);
  if (operation === 'catalog-append') {
    catalog.places.push(...(payload as ExplorationPlace[]));
    return null;
  }
  if (operation === 'derive') {
    // The kernel gets `check` so that long work can be given up midway: it throws once the request
    // is cancelled.
    return kernel.deriveActivity(payload as ExplorationTrack, catalog, check);
  }
  const { activities, previous } = payload as SnapshotPayload;
  return kernel.buildExplorationSnapshot(activities, catalog, check, previous);
}

/** Whoever waits would stand still while megabytes arrive at once. Answers the last part. */
async function sendAhead(
  id: number,
  text: string,
  answer: (part: ComputeResultPart) => void,
): Promise<string> {
  let start = 0;
  // Of 300,000 characters, two parts of 128,000 go ahead and the last 44,000 are returned. Exactly
  // 128,000 are returned whole, so the reply never ends with an empty rest after full parts.
  for (; text.length - start > PART_CHARACTERS; start += PART_CHARACTERS) {
    answer({ id, part: text.slice(start, start + PART_CHARACTERS) });
    await new Promise<void>((resolve) => setTimeout(resolve, BETWEEN_PARTS_MS));
  }
  return text.slice(start);
}

async function execute(
  request: ComputeRequest,
  answer: (message: RuntimeMessage) => void,
): Promise<void> {
  const state = stateOfWorker();
  const { id } = request;
  const check = () => {
    // A cancellation takes effect when the work comes to its next check, not at once.
    if (state.cancelled.has(id)) throw new Error(COMPUTE_CANCELLED);
  };
  state.active.add(id);
  try {
    check();
    const result = await compute(state, request, check);
    check();
    const last = await sendAhead(id, asciiJson(result), answer);
    answer({ id, result: last, error: null } satisfies ComputeReply);
  } catch {
    // The thrown error itself stays here: a missing catalog, unreadable JSON and a failure in the
    // kernel all become the same code.
    const error = state.cancelled.has(id) ? COMPUTE_CANCELLED : COMPUTE_FAILED;
    answer({ id, result: null, error } satisfies ComputeReply);
  } finally {
    // The id is done with either way; both sets would grow with the requests otherwise.
    state.cancelled.delete(id);
    state.active.delete(id);
  }
}

// The kinds of message are told apart by their fields: `cancel`, then `part`, and what has neither
// is a request.
world.receiveMessage = (message, answer) => {
  if ('cancel' in message) {
    const { cancel } = message as ComputeCancellation;
    const { active, cancelled } = stateOfWorker();
    // A cancellation may cross the reply on its way. Kept for a request that has ended, its id
    // would never be removed again.
    if (active.has(cancel)) cancelled.add(cancel);
    return;
  }
  if ('part' in message) return keepPart(stateOfWorker(), message as ComputeTextPart);
  // Nobody awaits this: failures of the work become replies within `execute`.
  void execute(message as ComputeRequest, answer);
};
