/*
 * Runs the channels of one connection: it answers what the client sends and passes on the table
 * changes that fit the wishes of each channel. Messages and changes wait in two separate queues,
 * each in order, but the two can interleave at any `await`. They meet in the map of channels, so
 * code that has waited must check that its channel is still there. Each row is read with the
 * rights of the channel's caller, so wishes narrow what is heard but never widen it.
 */
import { isRecord } from '../http';
import { callerOfToken, type Tokens } from '../auth/tokens';
import type { Caller } from '../database/caller';
import type { Change, Changes, Row } from './changes';
import { replyTo, type Message } from './messages';

const MAX_CHANNELS = 50;
/**
 * Wishes after the fiftieth are cut off without an error; the answer to the join lists only those
 * kept.
 */
const MAX_WISHES = 50;

/** What a client wants to hear of, in its own words: it compares them with our answer. */
interface Wish {
  /**
   * The place in the join, counted from 1. A change names the ids it fits.
   */
  readonly id: number;
  readonly event: string;
  readonly table: string;
  readonly filter?: string;
}

interface Channel {
  readonly join: string | null;
  readonly topic: string;
  readonly wishes: readonly Wish[];
  /**
   * Replaced when the client renews its token; the wishes stay as they were at the join.
   */
  caller: Caller;
}

/** The channels of one connection. */
export interface Channels {
  receive(message: Message): Promise<void>;
  close(): void;
}

/**
 * `seq=eq.5` gives the column `seq` and the value `5`. The value may be empty but can't contain a
 * line break.
 */
const FILTER = /^([a-z_][a-z0-9_]*)=eq\.(.*)$/;

/** Null when something in them is no text: each change is compared with them. */
function readWishes(payload: unknown): Wish[] | null {
  const { config } = isRecord(payload) ? payload : {};
  const { postgres_changes: wishes } = isRecord(config) ? config : {};
  // A join without a list is valid: the channel opens and hears of no table.
  if (!Array.isArray(wishes)) return [];
  const wanted = wishes.slice(0, MAX_WISHES) as Omit<Wish, 'id'>[];
  const isPlain = wanted.every(
    (wish) => isRecord(wish) && Object.values(wish).every((value) => typeof value === 'string'),
  );
  // `id` comes last, so that it wins over an `id` the client sent.
  return isPlain ? wanted.map((wish, index) => ({ ...wish, id: index + 1 })) : null;
}

/** Why the client can't have what it wants; null when it can. */
function refusalOf(wishes: readonly Wish[], tables: ReadonlySet<string>): string | null {
  for (const { table, filter } of wishes) {
    if (!tables.has(table)) return `The table ${table} is not in the publication supabase_realtime`;
    if (filter !== undefined && !FILTER.test(filter)) return `Only "column=eq.value" filters here`;
  }
  return null;
}

/**
 * Compares as text: a row with the number 5 in `seq` fits `seq=eq.5`, and an SQL null fits only
 * the word `null`.
 */
function fits({ event, table, filter }: Wish, change: Change, row: Row): boolean {
  if (table !== change.table || (event !== '*' && event !== change.type)) return false;
  const [, column = '', value] = FILTER.exec(filter ?? '') ?? [];
  return filter === undefined || String(row[column]) === value;
}

/**
 * Subscribes to the changes at once, so the caller must `close` it, or the listener stays behind.
 * `key` stands in for a join that brings no token.
 */
export function openChannels(
  changes: Changes,
  tokens: Tokens,
  key: string,
  send: (message: Message) => void,
): Channels {
  const channels = new Map<string, Channel>();
  /** One after another: a change never overtakes an earlier one. */
  let tail: Promise<void> = Promise.resolve();

  function tell(channel: Channel, status: 'ok' | 'error', message: string): void {
    const name = channel.topic.replace(/^realtime:/, '');
    send([
      channel.join,
      null,
      channel.topic,
      'system',
      { extension: 'postgres_changes', status, message, channel: name },
    ]);
  }

  function end(channel: Channel, reason: string): void {
    channels.delete(channel.topic);
    tell(channel, 'error', reason);
    send([channel.join, null, channel.topic, 'phx_close', {}]);
  }

  async function deliver(change: Change): Promise<void> {
    /** A rider has several channels, and each sees the same row. */
    const rows = new Map<unknown, Promise<Row | null>>();
    // Keeps the promise, not the row, so each rider costs one read per change. A failed read
    // counts as a row the rider may not see.
    const rowFor = (caller: Caller) => {
      const rider = caller.claims.sub ?? caller.role;
      if (!rows.has(rider))
        rows.set(
          rider,
          changes.read(caller, change).catch(() => null),
        );
      return rows.get(rider);
    };
    // A copy, because channels come and go while the loop waits for rows.
    for (const channel of [...channels.values()]) {
      if (!channel.wishes.some(({ table }) => table === change.table)) continue;
      const { exp } = channel.caller.claims;
      // `exp` is in seconds and the clock in milliseconds: 90 runs out at 90,000. Expiry is
      // noticed only when a table the channel wants changes.
      if (typeof exp === 'number' && exp * 1000 <= tokens.now().getTime()) {
        end(channel, 'The access token has expired');
        continue;
      }
      const row = await rowFor(channel.caller);
      const ids = row ? channel.wishes.filter((wish) => fits(wish, change, row)) : [];
      // During the read the client may have left or joined the topic anew; the old channel must
      // then stay silent.
      if (ids.length === 0 || channels.get(channel.topic) !== channel) continue;
      const data = {
        schema: 'public',
        table: change.table,
        type: change.type,
        commit_timestamp: tokens.now().toISOString(),
        columns: [],
        record: row,
        old_record: {},
        errors: null,
      };
      // One message per channel, however many wishes fit: with the first and third it carries `[1,
      // 3]`.
      send([null, null, channel.topic, 'postgres_changes', { ids: ids.map(({ id }) => id), data }]);
    }
  }

  const unsubscribe = changes.subscribe((change) => {
    // The `catch` keeps the queue alive: without it, one failure would stop all later changes.
    if (channels.size > 0) tail = tail.then(() => deliver(change)).catch(console.error);
  });

  async function join(message: Message): Promise<void> {
    const [id, , topic, , payload] = message;
    // Joining a known topic again replaces its channel, so it is allowed even at the limit.
    if (!channels.has(topic) && channels.size >= MAX_CHANNELS) {
      return send(replyTo(message, 'error', { reason: 'Too many channels' }));
    }
    const wishes = readWishes(payload);
    if (!wishes)
      return send(replyTo(message, 'error', { reason: 'Only texts can be listened to' }));
    const token = isRecord(payload) ? payload.access_token : undefined;
    const caller = await callerOfToken(tokens, typeof token === 'string' ? token : key).catch(
      () => null,
    );
    if (!caller) return send(replyTo(message, 'error', { reason: 'The access token is invalid' }));
    const refusal = refusalOf(wishes, changes.tables);
    // As on a hosted project, one table that isn't published silences the whole channel.
    const channel: Channel = { join: id, topic, wishes: refusal ? [] : wishes, caller };
    channels.set(topic, channel);
    // Sent even when a table is refused, since the client checks this list first; the refusal
    // follows as a system message.
    send(replyTo(message, 'ok', { postgres_changes: wishes }));
    if (wishes.length > 0)
      tell(channel, refusal ? 'error' : 'ok', refusal ?? 'Subscribed to PostgreSQL');
  }

  async function renewToken([, , topic, , payload]: Message): Promise<void> {
    const channel = channels.get(topic);
    if (!channel || !isRecord(payload)) return;
    try {
      // Inside the `try`, so a value that can't become text ends the channel just as a bad token
      // does.
      channel.caller = await callerOfToken(tokens, String(payload.access_token));
      if (channel.wishes.length > 0) tell(channel, 'ok', 'Subscribed to PostgreSQL');
    } catch {
      end(channel, 'The access token is invalid');
    }
  }

  async function answer(message: Message): Promise<void> {
    const [id, , topic, event] = message;
    if (event === 'phx_join') await join(message);
    else if (event === 'access_token') await renewToken(message);
    else if (event === 'heartbeat') send(replyTo(message, 'ok'));
    else if (event === 'phx_leave') {
      // Leaving a topic that was never joined is answered the same way.
      channels.delete(topic);
      send(replyTo(message, 'ok'));
      send([id, null, topic, 'phx_close', {}]);
    }
  }

  let received: Promise<void> = Promise.resolve();
  return {
    // A leave sent right after a join waits until the join's token is checked. A failure reaches
    // the caller and blocks everything received later, so the connection has to end then.
    receive: (message) => (received = received.then(() => answer(message))),
    close() {
      unsubscribe();
      // A delivery still under way finds its channel gone and sends nothing.
      channels.clear();
    },
  };
}
