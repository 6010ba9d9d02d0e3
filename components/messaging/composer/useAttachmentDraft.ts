import { useEffect, useState } from 'react';

import { removeLocalMedia } from '@/lib/messaging/localMedia';
import type { LocationPayload, MessengerContext } from '@/lib/messaging/messagePayload';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { draftKey, type MediaFile } from '@/lib/messaging/outbox';
import { showAlert } from '@/lib/platform/alerts';

import { useIsLive } from '../useIsLive';

/** What a message will carry beside its text: files or a point, never both. */
export interface ComposerAttachmentDraft {
  files: MediaFile[];
  point: LocationPayload | null;
  /** Since when the camera is open, in epoch ms: Android may have ended the app behind it. */
  takenSince?: number;
}

const NO_ATTACHMENTS: ComposerAttachmentDraft = { files: [], point: null };

/** Attachments that wait in the composer, also through a restart of the app. */
export function useAttachmentDraft(owner: string, context: MessengerContext, peer?: string) {
  const key = `messenger-compose:${draftKey(context, peer)}`;
  const isLive = useIsLive(owner);
  const [attachments, setAttachments] = useState<ComposerAttachmentDraft | null>(null);

  useEffect(() => {
    readCache(owner, key).then(
      (value) => {
        const draft = (value ?? {}) as Partial<ComposerAttachmentDraft>;
        if (isLive()) setAttachments({ ...NO_ATTACHMENTS, ...draft });
      },
      () => {
        if (isLive()) showAlert('Не удалось прочитать вложения черновика');
      },
    );
  }, [owner, key, isLive]);

  const save = async (next: ComposerAttachmentDraft): Promise<boolean> => {
    setAttachments(next);
    try {
      await saveCache(owner, key, next);
      return true;
    } catch {
      if (isLive()) {
        showAlert('Не удалось сохранить вложения. Не закрывайте чат до отправки.');
      }
      return false;
    }
  };

  return {
    loaded: attachments !== null,
    ...(attachments ?? NO_ATTACHMENTS),
    /** Before the camera opens, and without a time once the app has its answer. */
    async expectPhoto(takenSince?: number): Promise<void> {
      const draft = (await readCache(owner, key).catch(() => null)) ?? {};
      await saveCache(owner, key, { ...draft, takenSince }).catch(() => undefined);
    },
    /** Files that go are deleted only when no draft names them any more. */
    async replace(next: Partial<ComposerAttachmentDraft>): Promise<void> {
      const previous = attachments?.files ?? [];
      if (await save({ ...NO_ATTACHMENTS, ...next })) await removeLocalMedia(owner, previous);
    },
    /** They belong to a queued message now, which has taken them out of the draft. */
    handOver: () => setAttachments(NO_ATTACHMENTS),
  };
}
