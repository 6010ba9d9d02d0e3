import { useNavigation } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, useState } from 'react';

import { closeOnBack, leavePage } from '@/lib/platform/backButton';
import { useIsInFront } from '@/lib/platform/useIsInFront';

type Question = (leave: () => void) => void;

/** What is still to be asked, by what would close the page. */
const questions = new WeakMap<object, Question[]>();

/** Parts of a page ask before the page itself does: one after the other, and then it is left. */
function askInTurn(action: object, ask: Question, leave: () => void): void {
  const others = questions.get(action);
  if (others) {
    others.push(ask);
    return;
  }
  const waiting = [ask];
  questions.set(action, waiting);
  const next = () => {
    const question = waiting.pop();
    if (question) question(next);
    else leave();
  };
  queueMicrotask(next);
}

/** Has something asked before the page is left, also by the browser's own back button. */
export function useLeaveQuestion(isNeeded: boolean, ask: Question): void {
  const navigation = useNavigation();
  const isInFront = useIsInFront();
  const [isLeaving, setLeaving] = useState(false);
  const isAsked = isNeeded && !isLeaving;
  usePreventRemove(isAsked, ({ data: { action } }) =>
    askInTurn(action, ask, () => navigation.dispatch(action)),
  );
  const goBack = useEffectEvent(() => {
    if (navigation.canGoBack()) navigation.goBack();
    else ask(() => setLeaving(true));
  });
  useEffect(
    () => (isAsked && isInFront ? closeOnBack(() => goBack()) : undefined),
    [isAsked, isInFront],
  );
  useEffect(() => {
    if (isLeaving) leavePage();
  }, [isLeaving]);
}
