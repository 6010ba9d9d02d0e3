import { inProcess } from '@/test/device';

const copied = inProcess('clipboard', () => [] as string[]);

export async function copyText(text: string): Promise<void> {
  copied().push(text);
}

/** What the app has copied, oldest first. */
export function copiedTexts(): readonly string[] {
  return copied();
}
