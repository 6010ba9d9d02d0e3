import { isRecord } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';

export { isUuid as isUUID };

/** The conversation that a message belongs to: of two riders, of an event, or of a club. */
export interface MessengerContext {
  kind: 'direct' | 'event' | 'team';
  /** Empty while two riders have no conversation yet. */
  id: string;
}

/** A point in a message. A field is there or missing, never null. */
export interface LocationPayload {
  latitude: number;
  longitude: number;
  label?: string;
  accuracyM?: number;
  capturedAt?: string;
  sourceRef?: { kind: 'track' | 'place'; id: string };
}

/** What a message says, the same on this device and on the server. */
export interface MessagePayload {
  v: 2;
  kind: 'text' | 'media' | 'voice' | 'location';
  text: string;
  attachmentIds?: string[];
  location?: LocationPayload;
  replyToId?: string;
}

export const REACTIONS = ['👍', '❤️', '🔥', '😂', '🤝', '👎'] as const;

const MIB = 1024 * 1024;

/** In bytes: of one file, and of all files of one message. */
export const MEDIA_LIMITS = {
  image: 20 * MIB,
  video: 100 * MIB,
  audio: 10 * MIB,
  album: 200 * MIB,
} as const;

/** In characters as riders count them: an emoji is one. */
export const MESSAGE_LIMIT = 2000;
const LABEL_LIMIT = 200;

export function contextKey({ kind, id }: MessengerContext): string {
  return `${kind}:${id}`;
}

/** Characters as riders count them. */
export function characterCount(text: string): number {
  return [...text].length;
}

function isWithin(value: unknown, from: number, to: number): boolean {
  return typeof value === 'number' && value >= from && value <= to;
}

function isOptional(value: unknown, isValid: (value: unknown) => boolean): boolean {
  return value === undefined || isValid(value);
}

function isLocationSource(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const { kind, id } = value;
  if (typeof id !== 'string' || !isWithin(id.length, 1, 200)) return false;
  return kind === 'place' || (kind === 'track' && isUuid(id));
}

export function validLocation(value: unknown): value is LocationPayload {
  if (!isRecord(value)) return false;
  return (
    isWithin(value.latitude, -90, 90) &&
    isWithin(value.longitude, -180, 180) &&
    isOptional(
      value.label,
      (label) => typeof label === 'string' && characterCount(label) <= LABEL_LIMIT,
    ) &&
    isOptional(value.accuracyM, (accuracy) => isWithin(accuracy, 0, 100_000)) &&
    isOptional(
      value.capturedAt,
      (time) => typeof time === 'string' && Number.isFinite(Date.parse(time)),
    ) &&
    isOptional(value.sourceRef, isLocationSource)
  );
}

const MOST_ATTACHMENTS = { text: 0, location: 0, voice: 1, media: 10 } as const;

/** Throws the code of the first rule that the message breaks. */
export function validatePayload(payload: MessagePayload): void {
  const { v, kind, text, location, replyToId } = payload;
  const attachments = payload.attachmentIds ?? [];
  const refuseIf = (isBroken: boolean, code: string) => {
    if (isBroken) throw new Error(code);
  };
  refuseIf(
    v !== 2 ||
      typeof text !== 'string' ||
      characterCount(text) > MESSAGE_LIMIT ||
      !Object.hasOwn(MOST_ATTACHMENTS, kind),
    'invalid_message',
  );
  refuseIf(replyToId !== undefined && !isUuid(replyToId), 'invalid_reply');
  refuseIf(
    !attachments.every(isUuid) || new Set(attachments).size < attachments.length,
    'invalid_attachments',
  );
  const hasWrongCount = attachments.length > MOST_ATTACHMENTS[kind];
  if (kind === 'text') {
    refuseIf(!text.trim() || hasWrongCount || location !== undefined, 'invalid_message');
  } else if (kind === 'location') {
    refuseIf(!validLocation(location) || hasWrongCount, 'invalid_location');
  } else {
    refuseIf(
      location !== undefined || attachments.length === 0 || hasWrongCount,
      'invalid_attachments',
    );
  }
}

/** One line that stands for the message, wherever there is no room for all of it. */
export function messagePreview(
  { kind, text, location }: Pick<MessagePayload, 'kind' | 'text' | 'location'>,
  deleted = false,
): string {
  if (deleted) return 'Сообщение удалено';
  if (text) return text;
  switch (kind) {
    case 'location':
      return location?.label || 'Метка на карте';
    case 'voice':
      return 'Голосовое сообщение';
    case 'media':
      return 'Фото или видео';
    default:
      return '';
  }
}
