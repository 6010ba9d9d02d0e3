import { fieldsOf, isRecord, listOf } from '@/lib/backend/record';

/* What the support service says, checked once on arrival. */

export interface SupportSummary {
  /** Messages of the team that the rider hasn't read. */
  unreadCount: number;
  /** The latest message, for one line. */
  preview: string;
  canSend: boolean;
}

export interface SupportMessage {
  id: string;
  /** The id under which this app queued it; the team's messages have none. */
  clientMessageId?: string | null;
  /** As the team sees it: "incoming" is what the rider has written. */
  direction: 'incoming' | 'outgoing';
  /** Empty for a photo alone. */
  text: string;
  /** ISO 8601; messages are in the order of these texts. */
  createdAt: string;
  attachmentId?: string | null;
}

export interface SupportPage {
  /** Newest first. */
  messages: SupportMessage[];
  /** Leads to older messages; null when there are none. */
  nextCursor: string | null;
}

const textOrNull = (value: unknown) => (typeof value === 'string' && value ? value : null);

export function parseSummary(value: unknown): SupportSummary {
  if (!isRecord(value)) throw new Error('invalid_answer');
  const { unreadCount, preview, canSend } = value;
  return {
    unreadCount: typeof unreadCount === 'number' ? unreadCount : 0,
    preview: typeof preview === 'string' ? preview : '',
    canSend: canSend !== false,
  };
}

export function parseSupportMessage(value: unknown): SupportMessage {
  const { id, clientMessageId, direction, text, createdAt, attachmentId } = fieldsOf(value);
  if (
    typeof id !== 'string' ||
    typeof createdAt !== 'string' ||
    (direction !== 'incoming' && direction !== 'outgoing')
  ) {
    throw new Error('invalid_answer');
  }
  return {
    id,
    clientMessageId: textOrNull(clientMessageId),
    direction,
    text: typeof text === 'string' ? text : '',
    createdAt,
    attachmentId: textOrNull(attachmentId),
  };
}

export function parseSupportPage(value: unknown): SupportPage {
  const { messages, nextCursor } = fieldsOf(value);
  return {
    messages: listOf(parseSupportMessage)(messages),
    nextCursor: textOrNull(nextCursor),
  };
}
