import { characterCount, isUUID, MESSAGE_LIMIT } from './messagePayload';

/*
 * A question about a listing is a plain text message that begins with the listing's title and link,
 * so that every version of the app can read it.
 */

/** The listing that a message asks about. */
export interface ListingReference {
  id: string;
  title: string;
}

export interface ListingQuestion {
  listing: ListingReference;
  /** What the rider asks. */
  text: string;
}

const TITLE_LIMIT = 140;
const QUESTION = /^Объявление: ([^\n\r]+)\nvelqapp:\/\/classifieds\/([0-9a-f-]{36})\n\n([\s\S]+)$/i;

export function listingReference(id: unknown, title: unknown): ListingReference | null {
  if (!isUUID(id) || typeof title !== 'string') return null;
  const plain = title.replace(/\s+/g, ' ').trim();
  return plain && characterCount(plain) <= TITLE_LIMIT ? { id, title: plain } : null;
}

const prefixOf = ({ id, title }: ListingReference) =>
  `Объявление: ${title}\nvelqapp://classifieds/${id}\n\n`;

/** How long a message may be, in characters as riders count them. */
export function questionLimit(listing?: ListingReference | null): number {
  return MESSAGE_LIMIT - (listing ? characterCount(prefixOf(listing)) : 0);
}

export function listingQuestion(listing: ListingReference, question: string): string {
  if (!question.trim()) throw new Error('Введите вопрос об объявлении.');
  const limit = questionLimit(listing);
  if (characterCount(question) > limit) {
    throw new Error(`Сократите вопрос до ${limit} символов.`);
  }
  return prefixOf(listing) + question;
}

/** Null for any text that isn't exactly such a question. */
export function readListingQuestion(message: string): ListingQuestion | null {
  const [, title = '', id = '', text = ''] = QUESTION.exec(message) ?? [];
  const listing = listingReference(id, title);
  // The words before the link are letter for letter the same in all versions.
  const isExact = listing?.title === title && message.startsWith(prefixOf(listing));
  return isExact && text.trim() ? { listing, text } : null;
}
