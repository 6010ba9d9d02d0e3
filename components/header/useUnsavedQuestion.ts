import { useRoute } from 'expo-router';

import { useLeaveQuestion } from '@/components/ui/useLeaveQuestion';
import { showAlert } from '@/lib/platform/alerts';

import { leadsBackTo } from './tabVisit';
import { isFinished } from './useLeadOn';

/** Asks before a page is left with what the rider has written there and nothing else keeps. */
export function useUnsavedQuestion(isUnsaved: boolean, loss: string): void {
  const { key } = useRoute();
  useLeaveQuestion(isUnsaved, (leave) => {
    // The way back from a tab finds it all again.
    if (leadsBackTo(key) || isFinished(key)) return leave();
    showAlert('Выйти из редактора?', loss, [
      { text: 'Продолжить редактирование', style: 'cancel' },
      { text: 'Выйти', style: 'destructive', onPress: leave },
    ]);
  });
}
