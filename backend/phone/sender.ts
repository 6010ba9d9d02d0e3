import { isIPv6 } from 'node:net';

import type { HttpBindings } from '@hono/node-server';
import type { Context } from 'hono';

/** One customer can own a whole /56 of IPv6 addresses, so only their first 56 bits tell senders apart. */
function networkOf(address: string): string {
  const plain = address.replace(/^::ffff:(?=\d+\.)/i, '');
  if (!isIPv6(plain)) return plain;
  const [start, end] = plain.split('::').map((part) => part.split(':').filter(Boolean));
  const zeros = end ? Array<string>(8 - start!.length - end.length).fill('0') : [];
  const [first, second, third, fourth] = [...start!, ...zeros, ...(end ?? [])];
  return `${first}:${second}:${third}:${fourth!.padStart(4, '0').slice(0, 2)}00::/56`;
}

/**
 * Who sends a request. There is always an answer, so that a limit for each sender always holds.
 * Behind a proxy it is the last entry of `X-Forwarded-For`, the one that our own proxy wrote;
 * those before it are the sender's word.
 */
export function senderOf(context: Context, trustProxy: boolean): string {
  const forwarded = trustProxy
    ? context.req.header('x-forwarded-for')?.split(',').at(-1)?.trim()
    : undefined;
  const { incoming } = (context.env ?? {}) as Partial<HttpBindings>;
  return networkOf(forwarded || incoming?.socket.remoteAddress || 'within this process');
}
