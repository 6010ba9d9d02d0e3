import { useRouter } from 'expo-router';

import { useLeadOn } from '@/components/header/useLeadOn';
import { whileAccount } from '@/lib/account/accountGuard';
import type { SocialEvent } from '@/lib/events/event';
import { cancelEvent, deleteCancelledEvent } from '@/lib/events/eventsApi';
import { isDayRide } from '@/lib/events/eventTiming';
import { eventDeletionError, socialError } from '@/lib/events/socialError';
import { showAlert } from '@/lib/platform/alerts';

type Action = 'cancel' | 'delete';

function questionOf(action: Action, event: SocialEvent): [title: string, text: string] {
  if (action === 'cancel') {
    const comesBack = isDayRide(event)
      ? 'Выезд можно будет восстановить с сохранением состава. '
      : '';
    return [
      'Отменить выезд',
      `Участники увидят отмену, новые присоединения прекратятся. ${comesBack}Несохранённые изменения не применятся.`,
    ];
  }
  const first = event.status === 'cancelled' ? '' : 'Сначала выезд будет отменён. ';
  return [
    'Удалить выезд',
    `${first}Выезд и его чат станут недоступны всем, приглашения и список участников будут очищены. Личные GPS-записи сохранятся. Удаление нельзя отменить.`,
  ];
}

interface ManagementOptions {
  accountId: string;
  event?: SocialEvent;
  run: (work: () => Promise<void>) => Promise<void>;
  onError: (text: string) => void;
  /** A deletion begins with it, and may end there. */
  onCancelled: (event: SocialEvent) => void;
}

/** Calls an event off, or deletes it, once the author has confirmed. */
export function useEventManagement(options: ManagementOptions) {
  const { accountId, event, run, onError, onCancelled } = options;
  const router = useRouter();
  const leadOn = useLeadOn();

  async function carryOut(action: Action, own: SocialEvent): Promise<void> {
    const isCurrent = whileAccount(accountId);
    let latest = own;
    onError('');
    try {
      if (latest.status !== 'cancelled') {
        latest = await cancelEvent(latest);
        if (!isCurrent()) return;
        onCancelled(latest);
      }
      if (action === 'delete') await deleteCancelledEvent(latest);
      if (!isCurrent()) return;
      leadOn(() =>
        router.dismissTo(action === 'delete' ? '/(tabs)/events' : `/event/${latest.id}`),
      );
    } catch (failure) {
      if (!isCurrent()) return;
      const done = latest.status === 'cancelled' ? 'Выезд отменён. ' : '';
      onError(action === 'cancel' ? socialError(failure) : done + eventDeletionError(failure));
    }
  }

  return (action: Action) => {
    if (event?.author_id !== accountId) return;
    if (action === 'cancel' && event.status === 'cancelled') return;
    const isCurrent = whileAccount(accountId);
    const [title, text] = questionOf(action, event);
    showAlert(`${title}?`, text, [
      { text: 'Вернуться', style: 'cancel' },
      {
        text: title,
        style: 'destructive',
        onPress: () => void (isCurrent() && run(() => carryOut(action, event))),
      },
    ]);
  };
}
