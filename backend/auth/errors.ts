/*
 * Builds auth errors whose version header makes supabase-js read the body's `code`.
 */
import { HttpError } from '../http';

const API_VERSION = { 'x-supabase-api-version': '2024-01-01' };

export function authError(status: number, code: string, message: string): HttpError {
  return new HttpError(status, { code, message }, API_VERSION);
}
