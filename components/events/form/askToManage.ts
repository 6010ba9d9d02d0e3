/*
 * Confirms a cancellation or deletion with the author and then hands it to the editor. The wording
 * follows the event as it is when the dialog opens, and the work starts when the destructive
 * button is pressed.
 */
import { whileAccount } from '@/lib/account/accountGuard';
import type { SocialEvent } from '@/lib/events/event';
import type { EventAction, EventEditor } from '@/lib/events/eventEditor';
import { isDayRide } from '@/lib/events/eventTiming';
import { showAlert } from '@/lib/platform/alerts';

function questionOf(action: EventAction, event: SocialEvent): [title: string, text: string] {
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

/** Asks the author before an event is called off or deleted. */
export function askToManage(accountId: string, editor: EventEditor, action: EventAction): void {
  const { event } = editor.store.getState();
  // A missing event stops here too, as undefined doesn't equal the account id, so the lines below
  // can rely on `event`.
  if (event?.author_id !== accountId) return;
  if (action === 'cancel' && event.status === 'cancelled') return;
  // Taken before the dialog but asked on press, because the account may change while the question
  // is open.
  const isCurrent = whileAccount(accountId);
  const [title, text] = questionOf(action, event);
  showAlert(`${title}?`, text, [
    { text: 'Вернуться', style: 'cancel' },
    {
      text: title,
      style: 'destructive',
      onPress: () => void (isCurrent() && editor.run(() => editor.manage(action))),
    },
  ]);
}
