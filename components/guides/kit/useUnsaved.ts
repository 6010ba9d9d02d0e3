import { useEffect } from 'react';

import { useUnsavedQuestion } from '@/components/header/useUnsavedQuestion';
import { useWritten } from '@/lib/writing/useEditor';

/** The question that would be asked now; empty when nothing would be lost. */
const useLoss = () => useWritten('loss', () => '');

/**
 * For a form that has no draft: its page asks before it is left, also while it is read anew and the
 * form is closed. Nothing is lost once it `isSent`.
 */
export function useUnsaved(isWritten: boolean, { isSent = false }, loss: string) {
  const [, setLoss] = useLoss();
  const isLost = isWritten && !isSent;
  useEffect(() => setLoss(isLost ? loss : ''), [isLost, loss, setLoss]);
}

/** For the page around such forms. */
export function useLossQuestion(): void {
  const [loss] = useLoss();
  useUnsavedQuestion(!!loss, loss);
}
