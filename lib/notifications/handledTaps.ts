import { keyValue } from '@/lib/platform/keyValue';

/*
 * Android hands a tap over again when it brings the app back to life, days later too. What the rider
 * has seen must not open by itself.
 */

const KEY = 'velq.handled-taps.v1';
const MOST = 50;

let handled: Promise<string[]> | null = null;

async function read(): Promise<string[]> {
  const text = await keyValue.getItem(KEY).catch(() => null);
  try {
    const ids: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

export async function isHandled(id: string): Promise<boolean> {
  return (await (handled ??= read())).includes(id);
}

export async function rememberHandled(id: string): Promise<void> {
  const ids = [...(await (handled ??= read())), id].slice(-MOST);
  handled = Promise.resolve(ids);
  // Until the next start it is known in any case.
  await keyValue.setItem(KEY, JSON.stringify(ids)).catch(() => undefined);
}
