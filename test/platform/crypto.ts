/*
 * Node's own crypto makes random ids and SHA-256 digests in lowercase hex; text is hashed as its
 * UTF-8 bytes.
 */
import { createHash, randomUUID } from 'node:crypto';

export function randomUuid(): string {
  return randomUUID();
}

export async function sha256(text: string): Promise<string> {
  return createHash('sha256').update(text, 'utf8').digest('hex');
}

export async function sha256OfBytes(bytes: Uint8Array): Promise<string> {
  return createHash('sha256').update(bytes).digest('hex');
}
