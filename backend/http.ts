import type { MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';

/** An answer other than success; `body` is sent as it is. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    readonly body: Readonly<Record<string, unknown>>,
    readonly headers: Readonly<Record<string, string>> = {},
  ) {
    super(String(body.message ?? body.code ?? status));
    this.name = 'HttpError';
  }
}

export function jsonResponse(
  status: number,
  body: unknown,
  headers: Readonly<Record<string, string>> = {},
): Response {
  return new Response(typeof body === 'string' ? body : JSON.stringify(body), {
    status,
    headers: { 'content-type': 'application/json; charset=utf-8', ...headers },
  });
}

export function errorResponse(error: HttpError): Response {
  return jsonResponse(error.status, error.body, error.headers);
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Refuses a longer body before it is in memory. */
export function limitBody(maxSize: number, refusal: HttpError): MiddlewareHandler {
  return bodyLimit({
    maxSize,
    onError: () => {
      throw refusal;
    },
  });
}

export async function readJson(request: Request): Promise<unknown> {
  const text = await request.text();
  if (text === '') return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
