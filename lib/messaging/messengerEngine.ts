import { contextKey, validatePayload } from './messagePayload';
import {
  errorCode,
  isMediaProcessing,
  isNetworkFailure,
  messagingError,
  retryDelay,
} from './messagingErrors';
import type { MessengerMessage } from './messengerMessage';
import type { messengerStorage, MessengerOutboxItem } from './outbox';

/** "ready" items go at once, "media" items bring files to the server first. */
type Lane = 'ready' | 'media';

/** How many are sent at a time: a long upload never holds up a short text. */
const LANE_SIZE: Record<Lane, number> = { ready: 4, media: 2 };

export interface EngineDependencies {
  storage: typeof messengerStorage;
  identity(): string | null | undefined;
  epoch(): number;
  now(): number;
  /** Brings all files to the server; answers the item with every file "ready". */
  prepare(item: MessengerOutboxItem, isCurrent: () => boolean): Promise<MessengerOutboxItem>;
  /** Answers the message as the server has stored it: the echo. */
  send(item: MessengerOutboxItem): Promise<MessengerMessage>;
  confirmed(owner: string, echo: MessengerMessage, item: MessengerOutboxItem): Promise<void>;
  /** The item has arrived: what it held on the device may go. */
  released?(item: MessengerOutboxItem): Promise<void>;
  changed(): void;
  /** The attempt is over, and the outbox says when the next one follows. */
  failed?(item: MessengerOutboxItem, error: unknown): void;
  /** The server still looks at the files; the item is due again after the delay. */
  processing?(item: MessengerOutboxItem, delayMs: number): void;
}

function laneOf(item: MessengerOutboxItem): Lane {
  return item.files.every(({ state }) => state === 'ready') ? 'ready' : 'media';
}

function isEchoOf(echo: MessengerMessage, item: MessengerOutboxItem): boolean {
  return (
    echo.id === item.id &&
    echo.author.id === item.owner &&
    // The first message to a rider only now learns its conversation.
    (item.peer !== undefined || contextKey(echo.context) === contextKey(item.context))
  );
}

/** Sends what is due in the outbox, each message until the server's copy proves that it arrived. */
export class MessengerEngine {
  private readonly running = new Map<string, Lane>();

  constructor(private readonly parts: EngineDependencies) {}

  isRunning(owner: string, id: string): boolean {
    return this.running.has(`${owner}:${id}`);
  }

  /** Ends when all that it has begun has ended. Flushes may overlap. */
  async flush(): Promise<void> {
    const { storage, identity, epoch } = this.parts;
    const owner = identity();
    if (!owner) return;
    const [startEpoch, generation] = [epoch(), storage.generation(owner)];
    const isCurrent = () =>
      identity() === owner && epoch() === startEpoch && storage.generation(owner) === generation;

    const items = await storage.list(owner);
    if (!isCurrent()) return;
    const due = items.filter((item) => this.isDue(item));
    const next = (lane: Lane) =>
      due.filter((item) => laneOf(item) === lane).slice(0, LANE_SIZE[lane]);
    await Promise.all(
      [...next('ready'), ...next('media')].map((item) => this.attempt(item, isCurrent)),
    );
  }

  private isDue({ owner, id, state, retryAt }: MessengerOutboxItem): boolean {
    return state === 'pending' && retryAt <= this.parts.now() && !this.isRunning(owner, id);
  }

  private async attempt(item: MessengerOutboxItem, isCurrent: () => boolean): Promise<void> {
    const lane = laneOf(item);
    const inLane = [...this.running.values()].filter((other) => other === lane).length;
    if (!isCurrent() || !this.isDue(item) || inLane >= LANE_SIZE[lane]) return;
    const key = `${item.owner}:${item.id}`;
    this.running.set(key, lane);
    let failure: unknown;
    try {
      await this.send(item, isCurrent);
    } catch (error) {
      failure = error;
      await this.keep(item, error, isCurrent).catch((reason: unknown) =>
        console.warn('[Messenger]', errorCode(reason)),
      );
    } finally {
      this.running.delete(key);
      this.parts.changed();
    }
    if (failure && isCurrent()) this.parts.failed?.(item, failure);
  }

  private async send(item: MessengerOutboxItem, isCurrent: () => boolean): Promise<void> {
    const { storage, prepare, send, confirmed, released } = this.parts;
    validatePayload(item.payload);
    const prepared = await prepare(item, isCurrent);
    if (!isCurrent()) return;
    const echo = await send(prepared);
    if (!isCurrent()) return;
    if (!isEchoOf(echo, item)) throw new Error('message_id_conflict');
    await confirmed(item.owner, echo, prepared);
    if (!isCurrent()) return;
    await storage.remove(item.owner, item.id);
    await released?.(prepared);
  }

  /** Decides when the message is tried again, if at all. The outbox may have changed meanwhile. */
  private async keep(
    { owner, id }: MessengerOutboxItem,
    error: unknown,
    isCurrent: () => boolean,
  ): Promise<void> {
    if (!isCurrent()) return;
    const { storage, now, processing } = this.parts;
    const delay = retryDelay(error);
    const stored = (await storage.list(owner)).find((item) => item.id === id);
    // A discarded message stays discarded.
    if (!stored || !isCurrent()) return;
    const isProcessing = isMediaProcessing(error);
    const kept: MessengerOutboxItem = {
      ...stored,
      state: delay === null ? 'failed' : 'pending',
      error: isProcessing ? '' : messagingError(error),
      isOffline: !isProcessing && isNetworkFailure(error),
      retryAt: delay === null ? 0 : now() + delay,
    };
    await storage.put(kept);
    if (isProcessing && isCurrent()) processing?.(kept, delay ?? 0);
  }
}
