/*
 * Turns calls for activities, snapshots and masks into requests to a transport, and the JSON that
 * comes back into values. Activities and snapshots go one after another: each first sees to it
 * that the other runtime has its catalog, then sends its payload in parts under a text key, and
 * last the request that names both keys. Masks need no catalog and skip that queue. The caller's
 * guard is asked between these steps and, by a timer, during a request.
 */
import { every, steadyTime } from '@/lib/platform/clock';
import { takeTurns } from '@/lib/platform/turns';

import type { ExplorationFog } from '../kernel/fog';
import type { ExplorationTrack } from '../kernel/route';
import { jsonParts, type JsonList } from '../jsonParts';
import { parseJsonInPieces } from '../parseJsonInPieces';
import type {
  ExplorationActivity,
  ExplorationCatalog,
  ExplorationCoverage,
  ExplorationSnapshot,
} from '../records';
import type { ComputeOperation } from './protocol';
import type { ComputeTransport } from './transport';

/** Throws once the caller's work isn't wanted any more. */
export type Guard = () => void;

/** Its points may come as JSON, so that nobody here has to hold them. */
export type SentTrack = Omit<ExplorationTrack, 'points'> & {
  points: ExplorationTrack['points'] | JsonList;
};

export interface ComputeClient {
  deriveActivityInBackground(
    track: SentTrack,
    catalog: ExplorationCatalog,
    guard?: Guard,
  ): Promise<ExplorationActivity>;
  /** `previous` spares the work that an earlier snapshot has done. */
  buildSnapshotInBackground(
    activities: readonly ExplorationActivity[],
    catalog: ExplorationCatalog,
    guard?: Guard,
    previous?: ExplorationSnapshot | null,
  ): Promise<ExplorationSnapshot>;
  buildMaskInBackground(coverage: ExplorationCoverage): Promise<ExplorationFog | null>;
}

const GUARD_MS = 100;
/**
 * A batch of places is sent as soon as it reaches either limit: the first bounds the size of a
 * message, the second the time spent here on turning places into JSON.
 */
const BATCH_CHARACTERS = 128_000;
const BATCH_MS = 8;

const turnOfLoop = () => new Promise<void>((resolve) => setTimeout(resolve, 0));

export function createComputeClient(transport: ComputeTransport): ComputeClient {
  /** The text of a result, in parts; the guard's failure comes before that of the work. */
  async function ask(
    guard: Guard,
    operation: ComputeOperation,
    payload: string,
    catalogKey?: number,
    textKey?: number,
  ): Promise<readonly string[]> {
    guard();
    const { id, result } = transport.request(operation, payload, catalogKey, textKey);
    // Work in the other runtime can't ask the guard itself. Cancelling rejects `result`, and the
    // `catch` below then asks the guard again, so that its error reaches the caller rather than
    // the code for a cancellation.
    const stopChecks = every(GUARD_MS, () => {
      try {
        guard();
      } catch {
        transport.cancel(id);
      }
    });
    try {
      const parts = await result;
      // The work may have ended between two checks, after the caller lost interest.
      guard();
      return parts;
    } catch (error) {
      guard();
      throw error;
    } finally {
      // Without this the timer would go on asking the guard of a request that has ended.
      stopChecks();
    }
  }

  let lastText = 0;

  /** For long tracks and much land: they come and go without holding up what else runs here. */
  async function askAtLength(
    guard: Guard,
    operation: ComputeOperation,
    payload: unknown,
    catalogKey?: number,
  ): Promise<unknown> {
    // Counting up first makes 1 the lowest key, as 0 stands for no text.
    lastText += 1;
    const textKey = lastText;
    // Whatever led here has had its share of this turn.
    await turnOfLoop();
    try {
      await jsonParts(payload, BATCH_CHARACTERS, async (part) => {
        guard();
        transport.sendPart(textKey, part);
        await turnOfLoop();
      });
      guard();
    } catch (error) {
      // No request will collect the parts that were sent, so the worker is told to drop them; they
      // would stay in its memory otherwise.
      transport.sendPart(textKey, null);
      throw error;
    }
    const result = await ask(guard, operation, '', catalogKey, textKey);
    return parseJsonInPieces(result, turnOfLoop);
  }

  async function sendPlaces(
    { places, ...header }: ExplorationCatalog,
    key: number,
    guard: Guard,
  ): Promise<void> {
    // The header opens an empty catalog under this key, to which the batches then add. It has to
    // come first: an append to an unknown key fails.
    await ask(guard, 'catalog-start', JSON.stringify(header), key);
    let batch: string[] = [];
    let characters = 0;
    let began = steadyTime();
    const send = () => ask(guard, 'catalog-append', `[${batch.join()}]`, key);
    for (const place of places) {
      guard();
      const text = JSON.stringify(place);
      batch.push(text);
      characters += text.length;
      // With places of 50,000 characters each, the third brings the batch to 150,000 and sends it,
      // unless 8 ms had passed before.
      if (characters < BATCH_CHARACTERS && steadyTime() - began < BATCH_MS) continue;
      await send();
      await turnOfLoop();
      batch = [];
      characters = 0;
      // Taken after the waiting, so that the time for sending doesn't count against the next
      // batch.
      began = steadyTime();
    }
    // What stayed below both limits. A catalog without places needs no append at all.
    if (batch.length > 0) await send();
  }

  interface Prepared {
    catalog: ExplorationCatalog;
    key: number;
    sent: Promise<void>;
  }
  const catalogInTurn = takeTurns();
  let lastKey = 0;
  let prepared: Prepared | undefined;

  function startSending(catalog: ExplorationCatalog, guard: Guard): Prepared {
    lastKey += 1;
    const key = lastKey;
    const sending = { catalog, key, sent: catalogInTurn(() => sendPlaces(catalog, key, guard)) };
    // A failed sending is forgotten, and the next call sends the catalog again under a new key.
    // The comparison keeps a newer catalog from being forgotten in its place. Whoever awaits
    // `sent` still gets the failure.
    sending.sent.catch(() => {
      if (prepared === sending) prepared = undefined;
    });
    return sending;
  }

  /** The other runtime keeps one catalog, and gets it only once. */
  async function prepareCatalog(catalog: ExplorationCatalog, guard: Guard): Promise<number> {
    guard();
    // Compared by identity: a catalog that is changed in place would not be sent again. `prepared`
    // is set before the sending ends, so that a second caller joins it.
    if (prepared?.catalog !== catalog) prepared = startSending(catalog, guard);
    const { key, sent } = prepared;
    await sent;
    guard();
    return key;
  }

  const inTurn = takeTurns();
  const noGuard: Guard = () => {};
  return {
    deriveActivityInBackground: (track, catalog, guard = noGuard) =>
      inTurn(async () => {
        // Catalog and request share one turn. If another catalog could be sent between them, the
        // worker would have dropped this one by the time the request came.
        const key = await prepareCatalog(catalog, guard);
        return (await askAtLength(guard, 'derive', track, key)) as ExplorationActivity;
      }),
    buildSnapshotInBackground: (activities, catalog, guard = noGuard, previous = null) =>
      inTurn(async () => {
        const key = await prepareCatalog(catalog, guard);
        const payload = { activities, previous };
        return (await askAtLength(guard, 'snapshot', payload, key)) as ExplorationSnapshot;
      }),
    // Beside all others: a map waits for it.
    buildMaskInBackground: async (coverage) =>
      (await askAtLength(noGuard, 'mask', coverage)) as ExplorationFog | null,
  };
}
