/*
 * Keeps the draft of a route in state and mirrors it to the device's cache. The stored draft is
 * read first; only then is `ready` set and does each change get written, one write after another.
 * `discard` ends the writing and clears the entry, and is meant for when the draft is no longer
 * needed.
 */
import { useEffect, useRef, useState } from 'react';

import { whileAccount } from '@/lib/account/accountGuard';
import { programDraftKey } from '@/lib/guides/programDrafts';
import { matchingProgramDraft, programDraft, type ProgramDraft } from '@/lib/guides/programForm';
import type { GuideProgram } from '@/lib/guides/records';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { randomUuid } from '@/lib/platform/crypto';

/** What a guide writes about a route. It survives the app's end until the route is saved or hidden. */
export function useProgramDraft(account: string, program: GuideProgram | null) {
  const revision = program?.revision ?? null;
  const key = programDraftKey(program?.id);
  // The initializer runs once, so a new route keeps one random id over its renders. A restored
  // draft replaces the whole value.
  const [draft, setDraft] = useState<ProgramDraft>(() =>
    programDraft(program?.id ?? randomUuid(), program?.data),
  );
  const [status, setStatus] = useState('Загружаем локальный черновик…');
  const [ready, setReady] = useState(false);
  const writes = useRef(Promise.resolve());
  // A ref and not state, so that it holds at once, before another render could queue a write.
  const isDone = useRef(false);

  useEffect(() => {
    let isHere = true;
    const isAccount = whileAccount(account);
    const begin = (text: string, stored?: ProgramDraft) => {
      // A read that ends after the form was left, or after the account changed, must not touch the
      // state.
      if (!isHere || !isAccount()) return;
      if (stored) setDraft(stored);
      setStatus(text);
      setReady(true);
    };
    readCache(account, key).then(
      (value) => {
        // The cached value is matched against the route's current revision. Without a match the
        // draft built from `program` stays.
        const stored = matchingProgramDraft(value, revision);
        begin(
          stored
            ? 'Восстановлен локальный черновик. Он виден только вам на этом устройстве.'
            : 'Черновик автоматически сохраняется на этом устройстве.',
          stored,
        );
      },
      () => begin('Не удалось прочитать черновик. Проверьте сохранение перед выходом.'),
    );
    return () => {
      isHere = false;
    };
  }, [account, key, revision]);

  useEffect(() => {
    // Writing before the read has ended would put the initial draft over the stored one. The
    // second `then` below handles a failure too, so one failed write doesn't stop those after it.
    if (!ready || isDone.current) return;
    // One after another, so that an older text never lands on a newer one.
    writes.current = writes.current
      .then(() => saveCache(account, key, { ...draft, revision }))
      .then(
        () => setStatus('Черновик сохранён на этом устройстве.'),
        () => setStatus('Не удалось сохранить черновик на устройстве. Не закрывайте форму.'),
      );
  }, [account, draft, key, ready, revision]);

  const discard = async () => {
    // The order matters: first no new writes, then wait for those queued, then clear. Otherwise a
    // late write could bring the draft back.
    isDone.current = true;
    await writes.current;
    await saveCache(account, key, null);
  };
  return { draft, setDraft, status, ready, discard };
}
