import type { SupportPendingItem } from './supportQueue';
import type { SupportMessage } from './supportRecords';

/** What sending the queue needs of the rest of the app. */
export interface SupportFlushOps {
  /** False once the account has changed or its data has been deleted: nothing may be written then. */
  current(): boolean;
  list(): Promise<SupportPendingItem[]>;
  put(item: SupportPendingItem): Promise<void>;
  upload(item: SupportPendingItem): Promise<{ id: string }>;
  send(item: SupportPendingItem): Promise<{ message: SupportMessage }>;
  /** Called before `remove`, so that the message is always somewhere. */
  confirmed(message: SupportMessage): Promise<void>;
  remove(id: string): Promise<void>;
  released?(item: SupportPendingItem): Promise<void>;
  changed(): void;
}

/** The account has gone while a step ran. */
class Overtaken extends Error {}

function statusOf(error: unknown): number {
  return Number((error as { status?: unknown } | null | undefined)?.status) || 0;
}

/** A refusal for what the message is. Any other failure may pass by itself. */
function isRefusal(status: number): boolean {
  return status >= 400 && status < 500 && status !== 401 && status !== 429;
}

async function deliver(ops: SupportFlushOps, queued: SupportPendingItem): Promise<void> {
  const inTime = async <Result>(step: Promise<Result>): Promise<Result> => {
    const result = await step;
    if (!ops.current()) throw new Overtaken();
    return result;
  };
  let item = queued;
  if (item.file && !item.file.attachmentId) {
    const { id } = await inTime(ops.upload(item));
    item = { ...item, file: { ...item.file, attachmentId: id } };
    await inTime(ops.put(item));
  }
  const { message } = await inTime(ops.send(item));
  await inTime(ops.confirmed(message));
  await ops.remove(item.id);
  await ops.released?.(item);
  ops.changed();
}

/** Sends what waits, in order. A refused message stays behind, and those after it go on. */
export async function flushSupportQueue(ops: SupportFlushOps): Promise<void> {
  for (const item of await ops.list()) {
    if (!ops.current()) return;
    if (item.failed) continue;
    try {
      await deliver(ops, item);
    } catch (error) {
      if (!ops.current()) return;
      const status = statusOf(error);
      // It may know of its uploaded photo by now, or the rider has given it up.
      const latest = (await ops.list()).find(({ id }) => id === item.id);
      if (latest) {
        await ops.put({
          ...latest,
          error:
            error instanceof Error
              ? error.message
              : 'Нет соединения. Повторим при восстановлении сети',
          failed: isRefusal(status),
        });
      }
      ops.changed();
      if (!isRefusal(status)) return;
    }
  }
}
