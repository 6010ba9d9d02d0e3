import { fieldsOf, isRecord, listOf } from '@/lib/backend/record';

import type { MessagePayload, MessengerContext } from './messagePayload';

/* What the server says of chats, checked once on arrival. */

export interface MessengerPerson {
  /** Empty for an account that has been deleted. */
  id: string;
  name: string;
  avatar_url: string | null;
}

export interface MessageAttachment {
  id: string;
  kind: 'image' | 'video' | 'audio';
  /** Where the file lies; `mediaURL` makes an address of it. */
  object_key: string;
  /** A still picture of a video. */
  preview_key?: string | null;
  bytes: number;
  /** In seconds. */
  duration?: number | null;
  width?: number | null;
  height?: number | null;
}

export interface MessengerMessage {
  /** For a message from this app the id of its outbox item. */
  id: string;
  /** Counts the messages of the conversation, deleted ones as well, without gaps. */
  seq: number;
  context: MessengerContext;
  author: MessengerPerson;
  payload: MessagePayload;
  attachments: MessageAttachment[];
  reactions: { emoji: string; userIds: string[] }[];
  reply: { id: string; text: string; author: string } | null;
  created_at: string;
  deleted_at: string | null;
}

/** A conversation as the signed-in rider has it. */
export interface MessengerContextMeta {
  title: string;
  avatar_url?: string | null;
  avatar_path?: string | null;
  members: MessengerPerson[];
  can_send: boolean;
  muted: boolean;
  last_read_seq: number;
  /** The following ones belong to direct conversations only. */
  status?: string;
  requester_id?: string;
  peer_id?: string;
  blocked?: boolean;
  blocked_by_me?: boolean;
  /** The other rider has read the messages up to here. */
  peer_read_seq?: number;
}

export interface InboxItem extends MessengerContext {
  title: string;
  avatar_url?: string | null;
  avatar_path?: string | null;
  preview: string;
  unread_count: number;
  updated_at: string;
  /** "pending" for a request that waits for its answer. */
  status?: string | null;
}

function assertFields(value: unknown, types: Record<string, string>, code: string): void {
  const fields = fieldsOf(value);
  for (const [name, type] of Object.entries(types)) {
    if (typeof fields[name] !== type) throw new Error(code, { cause: name });
  }
}

export function parseMessage(value: unknown): MessengerMessage {
  const fields = fieldsOf(value);
  assertFields(fields, { id: 'string', seq: 'number', created_at: 'string' }, 'invalid_answer');
  assertFields(fields.context, { kind: 'string', id: 'string' }, 'invalid_answer');
  assertFields(fields.author, { id: 'string', name: 'string' }, 'invalid_answer');
  assertFields(fields.payload, { kind: 'string', text: 'string' }, 'invalid_answer');
  if (!Array.isArray(fields.attachments) || !Array.isArray(fields.reactions)) {
    throw new Error('invalid_answer');
  }
  return fields as unknown as MessengerMessage;
}

export const parseMessages = listOf(parseMessage);

export function parseContextMeta(value: unknown): MessengerContextMeta {
  assertFields(
    value,
    { title: 'string', can_send: 'boolean', last_read_seq: 'number' },
    'invalid_answer',
  );
  if (!isRecord(value) || !Array.isArray(value.members)) throw new Error('invalid_answer');
  return value as unknown as MessengerContextMeta;
}

export const parseInbox = listOf((value) => {
  assertFields(
    value,
    { kind: 'string', id: 'string', title: 'string', updated_at: 'string', unread_count: 'number' },
    'invalid_answer',
  );
  return value as InboxItem;
});
