import type { SupabaseClient } from '@supabase/supabase-js';

import { callService, connect, type Project } from '../phone/accounts';
import { mediaFacts, tellingParts, type MediaKind } from './mediaFacts';

interface Unchecked {
  readonly id: string;
  readonly file_key: string;
  readonly media_kind: MediaKind;
}

const FROM = 'messenger-uploads';
const TO = 'messenger-media';

/** Null when it is nowhere; a server that doesn't answer is another matter. */
async function download(service: SupabaseClient, bucket: string, key: string) {
  const { data, error } = await service.storage.from(bucket).download(key).asStream();
  const { status } = (error ?? {}) as { status?: number };
  if (error && status !== 400 && status !== 404) throw error;
  return data;
}

async function check(service: SupabaseClient, { id, file_key: key, media_kind: kind }: Unchecked) {
  const uploaded = await download(service, FROM, key);
  // The last attempt may have ended between its two steps.
  const file = uploaded ?? (await download(service, TO, key));
  const facts = file && mediaFacts(kind, await tellingParts(kind, file));
  if (facts && uploaded) {
    const { error } = await service.storage.from(FROM).move(key, key, { destinationBucket: TO });
    if (error) throw error;
  }
  await callService(service, 'messenger_media_checked', {
    p_id: id,
    p_error: facts ? null : 'media_format_rejected',
    p_facts: facts ?? {},
  });
}

/** Looks at what riders have uploaded for messages, and puts the good files where members see them. */
export async function checkMedia(project: Project): Promise<void> {
  const service = connect(project);
  let checked: number;
  do {
    checked = 0;
    for (const media of (await callService(service, 'messenger_media_unchecked')) as Unchecked[]) {
      try {
        await check(service, media);
        checked += 1;
      } catch (error) {
        // It waits for the next time, and the others don't wait for it.
        console.error('[Media]', media.id, error);
      }
    }
  } while (checked > 0);
}
