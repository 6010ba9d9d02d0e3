import { useEffect, useRef, useState } from 'react';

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
  /** Also known to work that began some letters ago. */
  const latest = useRef('');

  useEffect(() => {
    loadMessengerDraft(owner, context, peer).then(
      (draft) => {
        if (!isLive()) return;
        latest.current = draft;
        setText(draft);
      },
      () => {
        if (isLive()) onFailure('Не удалось прочитать черновик.');
      },
    );
  }, [owner, context, peer, isLive, onFailure]);

  const write = (next: string) => {
    latest.current = next;
    setText(next);
    saveMessengerDraft(owner, context, next, peer).catch(() => {
      if (isLive()) onFailure('Черновик не сохранён. Не закрывайте чат до отправки.');
    });
  };
  return {
    loaded: text !== null,
    text: text ?? '',
    write,
    /** A message has taken these words along. What the rider has typed since then stays. */
    release(sent: string) {
      const { current } = latest;
      write(current.startsWith(sent) ? current.slice(sent.length) : current);
    },
  };
}
