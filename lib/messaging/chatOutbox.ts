/*
 * Queues the messages of event chats that the server hasn't confirmed, together with the drafts,
 * for one account at a time. Changes go through save, which writes the whole document first and
 * only then changes memory and tells the listeners. A message enters with enqueue, is sent by
 * retry, and leaves when the server's echo matches, when acknowledge finds it among the server's
 * messages, or when its event is discarded. setAccount has to come first; it raises a generation
 * number by which a retry notices that its account is gone.
 */
import { fieldsOf, isRecord } from '@/lib/backend/record';

/** A message of an event's chat, as the server's table has it. */
export interface EventChatMessage {
  id: string;
  event_id: string;
  profile_id: string;
  body: string;
  created_at: string;
  deleted_at?: string | null;
  /** Of queued messages only; "failed" also waits for its first attempt. */
  state?: 'failed' | 'sending';
  error?: string;
}

export interface OutboxPersistence {
  /**
   * With this method the storage keeps a document for each account. Without it there is a single
   * one, which is cleared on signing out.
   */
  selectAccount?(userId: string | null): void;
  read(): string | null;
  write(text: string): void;
  clear(): void;
}

type Drafts = Record<string, string>;

/** Answers the message as the server has stored it. */
type Sender = (message: EventChatMessage, userId: string) => Promise<EventChatMessage>;

const TEXT_LIMIT = 2000;

/** What was kept of a queue: only whole records of this account. */
export function parseEventQueue(
  text: string | null,
  userId: string,
): { messages: EventChatMessage[]; drafts: Drafts; userId?: unknown } {
  let value: unknown = null;
  try {
    value = text && JSON.parse(text);
  } catch {
    // Nobody can tell any more what it was.
  }
  const stored = fieldsOf(value);
  // Another account's document yields nothing but its owner's id.
  if (stored.userId !== userId) return { messages: [], drafts: {}, userId: stored.userId };
  const isMessage = (message: unknown): message is EventChatMessage =>
    isRecord(message) &&
    message.profile_id === userId &&
    ['id', 'event_id', 'body', 'created_at'].every((name) => typeof message[name] === 'string');
  // A stored draft above the limit is dropped whole, whereas setDraft cuts the text to fit.
  const drafts = Object.entries(fieldsOf(stored.drafts)).filter(
    (entry): entry is [string, string] =>
      typeof entry[1] === 'string' && entry[1].length <= TEXT_LIMIT,
  );
  return {
    messages: Array.isArray(stored.messages) ? stored.messages.filter(isMessage) : [],
    drafts: Object.fromEntries(drafts),
    userId,
  };
}

/** Unsent messages and drafts of event chats, one document for each account. */
export class ChatOutbox {
  private userId: string | null = null;
  private generation = 0;
  private messages: EventChatMessage[] = [];
  private drafts: Drafts = {};
  /**
   * Set when an account couldn't be loaded or stored. Until setAccount succeeds, save refuses, so
   * that an unread document isn't overwritten with an empty queue.
   */
  private storageFailure = false;
  /**
   * Ids being sent right now, so that two retries at once don't send the same message twice.
   */
  private readonly running = new Set<string>();
  private readonly listeners = new Set<() => void>();

  constructor(
    private readonly persistence: OutboxPersistence,
    private readonly sender: Sender,
  ) {}

  subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  emit(): void {
    // Goes through a copy, since a listener may subscribe or unsubscribe while being told.
    for (const listener of [...this.listeners]) listener();
  }

  /** What can't be stored hasn't happened. */
  save(messages: EventChatMessage[], drafts: Drafts): void {
    if (this.storageFailure) {
      throw new Error('Локальное хранилище недоступно. Откройте чат заново.');
    }
    // If the write throws, memory stays as it was and no listener is told.
    this.persistence.write(JSON.stringify({ userId: this.userId, messages, drafts }));
    this.messages = messages;
    this.drafts = drafts;
    this.emit();
  }

  replace(messages: EventChatMessage[]): void {
    this.save(messages, this.drafts);
  }

  setAccount(userId: string | null): void {
    // Naming the same account again does nothing, unless the storage failed: then it is the way to
    // try once more.
    if (userId !== null && userId === this.userId && !this.storageFailure) return;
    const isFirst = this.generation === 0;
    this.generation += 1;
    this.userId = userId;
    this.messages = [];
    this.drafts = {};
    this.running.clear();
    this.storageFailure = false;
    try {
      this.persistence.selectAccount?.(userId);
      if (userId) {
        // With a single document only the first call after the start reads it. A later account
        // begins empty and writes over what the one before left.
        const isStored = isFirst || this.persistence.selectAccount !== undefined;
        const stored = parseEventQueue(isStored ? this.persistence.read() : null, userId);
        // Whatever was on its way when the app ended is uncertain.
        const messages = stored.messages.map((message) => ({
          ...message,
          state: 'failed' as const,
          error: 'Отправка не подтверждена. Можно повторить.',
        }));
        // Storing at once also shows whether the storage can be written; if not, the queue stays
        // empty and the failure is noted.
        this.save(messages, stored.drafts);
      } else if (!this.persistence.selectAccount) {
        this.persistence.clear();
      }
    } catch {
      this.storageFailure = true;
    }
    this.emit();
  }

  getDraft(eventId: string, userId: string): string {
    return (userId === this.userId && this.drafts[eventId]) || '';
  }

  setDraft(eventId: string, userId: string, text: string): void {
    if (userId !== this.userId) throw new Error('Аккаунт изменился.');
    this.save(this.messages, { ...this.drafts, [eventId]: text.slice(0, TEXT_LIMIT) });
  }

  getMessages(eventId: string, userId: string): EventChatMessage[] {
    if (userId !== this.userId) return [];
    return this.messages.filter((message) => message.event_id === eventId);
  }

  enqueue(message: EventChatMessage): void {
    if (!this.userId || message.profile_id !== this.userId) {
      throw new Error('Аккаунт изменился. Откройте чат заново.');
    }
    const body = message.body.trim();
    // The length counts after trimming: 1998 characters with five spaces around them pass, 2001
    // without any don't.
    if (!body || body.length > TEXT_LIMIT) {
      throw new Error('Сообщение должно содержать от 1 до 2000 символов.');
    }
    if (this.messages.some(({ id }) => id === message.id)) {
      throw new Error('Сообщение уже в очереди.');
    }
    // Marked as failed because that state also means waiting; sending starts only with retry.
    const queued = { ...message, body, state: 'failed' as const, error: 'Ожидает отправки' };
    // The new message and the emptied draft go into one write, so the text is never stored as both
    // or as neither.
    this.save([...this.messages, queued], { ...this.drafts, [message.event_id]: '' });
  }

  discardEvent(eventId: string): void {
    const { [eventId]: _, ...drafts } = this.drafts;
    this.save(
      this.messages.filter((message) => message.event_id !== eventId),
      drafts,
    );
  }

  /** Takes out of the queue what the server shows already. */
  acknowledge(messages: readonly EventChatMessage[], userId: string): void {
    if (userId !== this.userId) return;
    const own = messages.filter((message) => message.profile_id === userId);
    const left = this.messages.filter(({ id }) => !own.some((arrived) => arrived.id === id));
    // Writes and tells the listeners only if something was taken out.
    if (left.length < this.messages.length) this.replace(left);
  }

  /** Sends the queue of an event in its order, up to the first failure; answers what has arrived. */
  async retry(eventId: string, userId: string): Promise<EventChatMessage[]> {
    if (userId !== this.userId) return [];
    const { generation } = this;
    const arrived: EventChatMessage[] = [];
    // Works through the queue as it is now; what is added during the sending waits for the next
    // retry.
    for (const message of this.getMessages(eventId, userId)) {
      const isQueued = () => this.messages.some(({ id }) => id === message.id);
      // A message that another retry is sending ends this one, for going past it would break the
      // order.
      if (generation !== this.generation || this.running.has(message.id)) break;
      // While an earlier message was on its way, acknowledge or discardEvent may have removed this
      // one.
      if (!isQueued()) continue;
      const { error: _, ...sending } = message;
      this.update({ ...sending, state: 'sending' });
      this.running.add(message.id);
      try {
        const echo = await this.sender(message, userId);
        // The account changed during the sending: the answer must not touch the new account's
        // queue.
        if (generation !== this.generation) break;
        // Already acknowledged or discarded, so it isn't reported as arrived, and the next message
        // follows.
        if (!isQueued()) continue;
        if (!isEchoOf(echo, message)) throw new Error('Сервер не подтвердил это сообщение.');
        this.replace(this.messages.filter(({ id }) => id !== message.id));
        arrived.push(echo);
      } catch {
        if (generation === this.generation && isQueued()) {
          this.update({
            ...message,
            state: 'failed',
            error: 'Нет подтверждения. Повтор безопасен.',
          });
        }
        // Keeps the order: with A, B and C queued and B failing, A is returned and C isn't tried.
        break;
      } finally {
        // setAccount has emptied the set already; by now the same id may belong to a newer
        // attempt.
        if (generation === this.generation) this.running.delete(message.id);
      }
    }
    return arrived;
  }

  private update(changed: EventChatMessage): void {
    // Replaces the message in its place, so the order of sending stays the same.
    this.replace(this.messages.map((message) => (message.id === changed.id ? changed : message)));
  }
}

/**
 * A message deleted on the server may come back with another body, so then only its id, sender and
 * event have to match.
 */
function isEchoOf(echo: EventChatMessage, message: EventChatMessage): boolean {
  return (
    echo.id === message.id &&
    echo.profile_id === message.profile_id &&
    echo.event_id === message.event_id &&
    (Boolean(echo.deleted_at) || echo.body === message.body)
  );
}
