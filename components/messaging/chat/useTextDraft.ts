import { useEffect, useState } from 'react';

import { loadMessengerDraft, saveMessengerDraft } from '@/lib/messaging/messenger';
import type { MessengerContext } from '@/lib/messaging/messagePayload';

import { useIsLive } from '../useIsLive';

/** What the rider has begun to write in a conversation. `context` must stay the same object. */
export function useTextDraft(
  owner: string,
  context: MessengerContext,
  peer: string | undefined,
  onFailure: (text: string) => void,
) {
  const isLive = useIsLive(owner);
  const [text, setText] = useState<string | null>(null);

  useEffect(() => {
    loadMessengerDraft(owner, context, peer).then(
      (draft) => {
        if (isLive()) setText(draft);
      },
      () => {
        if (isLive()) onFailure('Не удалось прочитать черновик.');
      },
    );
  }, [owner, context, peer, isLive, onFailure]);

  return {
    loaded: text !== null,
    text: text ?? '',
    write(next: string) {
      setText(next);
      saveMessengerDraft(owner, context, next, peer).catch(() => {
        if (isLive()) onFailure('Черновик не сохранён. Не закрывайте чат до отправки.');
      });
    },
    /** The message has taken it along. */
    clear: () => setText(''),
  };
}
