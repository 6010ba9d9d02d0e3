import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { getSocialAuthEpoch } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';
import { encodeBase64 } from '@/lib/photos/photoEncoding';
import { pickRiderPhoto } from '@/lib/photos/riderPhoto';
import { randomUuid } from '@/lib/platform/crypto';
import { serverTime } from '@/lib/time/serverTime';

/* Photos of guides and routes are seen through links that the server signs for a minute. */

const LINK_SECONDS = 60;
const USABLE_MS = 45_000;
const MOST_LINKS = 48;

/** By path, the oldest first. */
const links = new Map<string, { uri: string; expires: number }>();
const requests = new Map<string, Promise<string>>();
let seenEpoch = -1;

const bucket = () => supabase.storage.from('guide-photos');

function captureViewer(): AccountGuard {
  const epoch = getSocialAuthEpoch();
  if (epoch !== seenEpoch) {
    links.clear();
    requests.clear();
    seenEpoch = epoch;
  }
  return captureAccount();
}

function remember(path: string, uri: string, expires: number): void {
  for (const [known, link] of links) if (link.expires <= serverTime()) links.delete(known);
  links.delete(path);
  const [oldest] = links.keys();
  if (links.size >= MOST_LINKS && oldest !== undefined) links.delete(oldest);
  links.set(path, { uri, expires });
}

/** Lets the guide pick a photo and uploads it. Answers its path, or null when none was picked. */
export async function pickGuidePhoto(): Promise<string | null> {
  const account = captureViewer();
  const photo = await pickRiderPhoto('guide');
  if (!photo) return null;
  account.assertCurrent();
  const path = `${account.accountId}/${randomUuid()}.jpg`;
  const { error } = await bucket().upload(path, photo, {
    contentType: 'image/jpeg',
    upsert: false,
  });
  account.assertCurrent();
  if (error) throw error;
  // It is here already: no need to wait for its way back.
  remember(path, `data:image/jpeg;base64,${encodeBase64(photo)}`, serverTime() + USABLE_MS);
  return path;
}

async function requestLink(path: string, account: AccountGuard): Promise<string> {
  const expires = serverTime() + USABLE_MS;
  const { data, error } = await bucket().createSignedUrl(path, LINK_SECONDS);
  account.assertCurrent();
  if (error) throw error;
  remember(path, data.signedUrl, expires);
  return data.signedUrl;
}

/** An address that shows the photo now; `force` after one that didn't. */
export async function photoUrl(path: string, force = false): Promise<string> {
  const account = captureViewer();
  if (force) links.delete(path);
  const known = links.get(path);
  if (known && known.expires > serverTime()) return known.uri;
  const running = requests.get(path);
  if (running) return running;
  const request = requestLink(path, account).finally(() => {
    if (requests.get(path) === request) requests.delete(path);
  });
  requests.set(path, request);
  return request;
}
