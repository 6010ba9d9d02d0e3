import { isRecord } from '@/lib/backend/record';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';

import type { GuideProgram } from './records';

/** Where the phone keeps what a guide writes about a route; there is one new route at a time. */
export const programDraftKey = (id = 'new') => `guides:program-draft:${id}`;

/** A new route that stands among the guide's own is published: its draft would only be refused. */
export async function forgetPublishedDraft(
  owner: string,
  programs: readonly GuideProgram[],
): Promise<void> {
  const draft = await readCache(owner, programDraftKey());
  if (isRecord(draft) && programs.some(({ id }) => id === draft.id)) {
    await saveCache(owner, programDraftKey(), null);
  }
}
