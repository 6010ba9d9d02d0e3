import { serverTime } from '@/lib/time/serverTime';

import type { MessengerMessage } from './messengerMessage';
import type { MediaFile, MessengerOutboxItem } from './outbox';

/*
 * Where each message stands. Once shown, it never moves: an own message keeps its place when the
 * server confirms it, even if others have written in between.
 */

export interface TimelineOrder {
  /** Newest first. */
  positions: string[];
  /** Whatever was written on this screen, also while it is between outbox and history. */
  localIds: string[];
  /** Whether the newest page has been known once. */
  headInitialized: boolean;
}

type Placed = Pick<MessengerMessage, 'id' | 'seq'>;
type Queued = Pick<MessengerOutboxItem, 'id' | 'created'>;

export function emptyTimelineOrder(): TimelineOrder {
  return { positions: [], localIds: [], headInitialized: false };
}

const byId = (one: { id: string }, other: { id: string }) =>
  one.id < other.id ? -1 : Number(one.id > other.id);

const bySeq = (one: Placed, other: Placed) => one.seq - other.seq || byId(one, other);

/** Keep `state` for the next call and draw `ids`, newest first. */
export function orderTimeline(
  order: TimelineOrder,
  messages: readonly Placed[],
  queued: readonly Queued[],
  { headInitialized }: { headInitialized: boolean },
): { state: TimelineOrder; ids: string[] } {
  const onServer = new Map(messages.map((message) => [message.id, message]));
  const local = new Set([...order.localIds, ...queued.map(({ id }) => id)]);
  const present = new Set([...onServer.keys(), ...queued.map(({ id }) => id)]);
  const positions = [...new Set(order.positions)].filter((id) => present.has(id) || local.has(id));

  /** Places of own messages tell when they were written, so that nothing is sorted by them. */
  const remoteAt = (id: string) => (local.has(id) ? undefined : onServer.get(id));
  const isFirstHead = headInitialized && !order.headInitialized;
  const start = isFirstHead ? positions.length : 0;
  const hasRemote = positions.some(remoteAt);
  const localSeqs = positions.flatMap((id) => (local.has(id) && onServer.get(id)?.seq) || []);
  const isBeforeLocal = ({ seq }: Placed) =>
    localSeqs.length > 0 && localSeqs.every((other) => seq < other);

  const placed = new Set(positions);
  for (const message of [...messages].sort(bySeq)) {
    if (placed.has(message.id)) continue;
    const newer = positions.findLastIndex((id) => {
      const other = remoteAt(id);
      return other !== undefined && bySeq(other, message) > 0;
    });
    let index = newer < 0 ? start : newer + 1;
    if (!isFirstHead && !hasRemote && isBeforeLocal(message)) {
      index = Math.max(index, positions.findLastIndex((id) => local.has(id)) + 1);
    }
    positions.splice(index, 0, message.id);
    placed.add(message.id);
  }
  const byTime = (one: Queued, other: Queued) => one.created - other.created || byId(one, other);
  for (const { id } of [...queued].sort(byTime)) {
    if (!placed.has(id)) positions.unshift(id);
    placed.add(id);
  }
  return {
    state: {
      positions,
      localIds: [...local],
      headInitialized: headInitialized || order.headInitialized,
    },
    ids: positions.filter((id) => present.has(id)),
  };
}

const SLOW_CHECK_MS = 60_000;

type FileProgress = Pick<MediaFile, 'state' | 'bytes' | 'uploaded'>;

/** What stands under a message that is still on its way. */
export function pendingMessageStatus(
  {
    error,
    files,
    created,
  }: Pick<MessengerOutboxItem, 'error' | 'created'> & { files: readonly FileProgress[] },
  now = serverTime(),
): string {
  if (error) return error;
  const hasArrived = ({ state }: FileProgress) => state === 'ready' || state === 'validating';
  if (files.every(hasArrived)) {
    if (files.every(({ state }) => state === 'ready')) return 'Отправка…';
    return now - created >= SLOW_CHECK_MS
      ? 'Подготовка затянулась. Повторяем автоматически.'
      : 'Подготовка вложений…';
  }
  const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
  const total = sum(files.map(({ bytes }) => bytes));
  const sent = sum(files.map((file) => (hasArrived(file) ? file.bytes : (file.uploaded ?? 0))));
  return `Загрузка · ${Math.min(100, Math.round((sent / Math.max(1, total)) * 100))}%`;
}
