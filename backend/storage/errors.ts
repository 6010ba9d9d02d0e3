/*
 * Gives refusals the shape of the storage service, whether the storage code finds the reason
 * itself or the database reports it.
 */
import { HttpError } from '../http';
import { isDatabaseError } from '../rest/errors';

/** The storage service answers most refusals as 400 and names the real status in the body. */
export function storageError(statusCode: number, error: string, message: string): HttpError {
  return new HttpError(400, { statusCode: String(statusCode), error, message });
}

export const notFound = () => storageError(404, 'not_found', 'Object not found');

export const tooLarge = () =>
  storageError(413, 'Payload too large', 'The object exceeded the maximum allowed size');

/**
 * Returns the error instead of throwing it; whatever has no storage meaning comes back unchanged.
 */
export function fromStorageDatabase(error: unknown): unknown {
  if (!isDatabaseError(error)) return error;
  // PostgreSQL's code for a broken unique constraint; 42501 below is a missing privilege.
  if (error.code === '23505') {
    return storageError(409, 'Duplicate', 'The resource already exists');
  }
  if (error.code === '42501') return storageError(403, 'Unauthorized', error.message);
  return error;
}
