import { useCallback, useEffect, useRef, useState } from 'react';

import { loadMessengerDraft, saveMessengerDraft } from '@/lib/messaging/messenger';
import type { MessengerContext } from '@/lib/messaging/messagePayload';

import { useIsLive } from '../useIsLive';

/**
 * What the rider has begun to write in a conversation. `context` must stay the same object; `rider`
 * is the other one of a conversation of two, as soon as that is known.
 */
export function useTextDraft(
  owner: string,
  context: MessengerContext,
  peer: string | undefined,
  rider: string | undefined,
) {
  const isLive = useIsLive(owner);
  const [text, setText] = useState<string | null>(null);
  const [problem, setProblem] = useState('');
  /** What the rider has made of it, null before; also known to work that began some letters ago. */
  const written = useRef<string | null>(null);

  const read = useCallback(() => {
    loadMessengerDraft(owner, context, peer).then(
      (draft) => {
        if (!isLive()) return;
        const { current } = written;
        setText((found) => current ?? (found || draft));
        setProblem('');
      },
      () => isLive() && setProblem('Не удалось прочитать черновик.'),
    );
  }, [owner, context, peer, isLive]);
  // Words that were begun before there was a conversation are found by the rider whom they are for.
  useEffect(read, [read, rider]);

  const write = (next: string) => {
    written.current = next;
    setText(next);
    saveMessengerDraft(owner, context, next, peer).then(
      () => isLive() && setProblem(''),
      () => isLive() && setProblem('Черновик не сохранён. Не закрывайте чат до отправки.'),
    );
  };
  return {
    loaded: text !== null,
    text: text ?? '',
    /** What is wrong with the draft; empty when nothing is. */
    problem,
    /** Does again what the device has refused. */
    retry: () => (written.current === null ? read() : write(written.current)),
    write,
    /** A message has taken these words along. What the rider has typed since then stays. */
    release(sent: string) {
      const current = written.current ?? sent;
      write(current.startsWith(sent) ? current.slice(sent.length) : current);
    },
  };
}
