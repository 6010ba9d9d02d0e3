import { useRouter } from 'expo-router';
import { useEffect } from 'react';
import { useStore } from 'zustand';

import { useLeadOnWhen } from '@/components/header/useLeadOn';
import { whileAccount } from '@/lib/account/accountGuard';
import type { ClubPerson } from '@/lib/clubs/clubPeople';
import type { EventInput, SocialEvent } from '@/lib/events/event';
import { draftPeople } from '@/lib/events/eventDraft';
import { createEventEditor, type EditedEvent, type EventAction } from '@/lib/events/eventEditor';
import type { EventFieldErrors } from '@/lib/events/eventInput';
import { isRestorable } from '@/lib/events/eventsApi';
import { eventEditingEnded } from '@/lib/events/eventTiming';
import { showAlert } from '@/lib/platform/alerts';
import { useNow } from '@/lib/time/useNow';
import { useEditor } from '@/lib/writing/useEditor';

import { askToManage } from './askToManage';

export interface EventFormOptions extends EditedEvent {
  accountId: string;
  /** Brings the first field with an error into view, and unfolds what hides the others. */
  reveal: (fields: readonly [keyof EventInput, ...(keyof EventInput)[]]) => void;
}

/** What the rider can do: "locked" leaves only cancelling and deleting. */
type EventFormMode = 'create' | 'edit' | 'restore' | 'locked';

function modeOf(event: SocialEvent | undefined, now: number): EventFormMode {
  if (!event) return 'create';
  if (isRestorable(event)) return 'restore';
  return event.status === 'cancelled' || eventEditingEnded(event, now) ? 'locked' : 'edit';
}

/** A new event has one draft, and one for each rider or club that it is for. */
function keyOf({ event, initialInvitee, initialClub }: EditedEvent): string {
  return event
    ? `event ${event.id} ${event.revision}`
    : `new event ${initialInvitee?.id ?? initialClub ?? ''}`;
}

export function useEventForm({ accountId, reveal, ...edited }: EventFormOptions) {
  const router = useRouter();
  const editor = useEditor(keyOf(edited), () => createEventEditor(accountId, edited));
  const { id, event, draft, isLoaded, busy, error, errors, end } = useStore(editor.store);
  const mode = modeOf(event, useNow('minute'));
  const today = useNow('day');
  useEffect(() => editor.refresh(), [editor, today]);

  useLeadOnWhen(end !== null, () =>
    router.dismissTo(end === 'deleted' ? '/(tabs)/events' : `/event/${id}`),
  );

  const showErrors = (found: EventFieldErrors) => {
    editor.showErrors(found);
    const [first, ...others] = Object.keys(found) as (keyof EventInput)[];
    if (first) reveal([first, ...others]);
  };

  const submit = () =>
    editor.run(async () => {
      if (mode === 'locked') return;
      const checked = editor.checkedInput();
      if (!checked) return;
      showErrors(checked.errors);
      const { input } = checked;
      if (!input) return;
      if (mode !== 'restore') {
        await editor.send(input);
        return;
      }
      const isCurrent = whileAccount(accountId);
      showAlert(
        'Восстановить выезд?',
        'Участники и история чата сохранятся. Участники получат уведомление о восстановлении и актуальных датах.',
        [
          { text: 'Вернуться', style: 'cancel' },
          {
            text: 'Восстановить выезд',
            onPress: () => void (isCurrent() && editor.run(() => editor.send(input))),
          },
        ],
      );
    });

  const clear = () => {
    showAlert('Очистить черновик?', 'Все поля этого выезда будут очищены на устройстве.', [
      { text: 'Оставить', style: 'cancel' },
      { text: 'Очистить', style: 'destructive', onPress: editor.clear },
    ]);
  };

  return {
    mode,
    event,
    draft,
    isLoaded,
    busy,
    disabled: busy || mode === 'locked' || end !== null,
    error,
    errors,
    field: editor.field,
    change: editor.change,
    showErrors,
    submit,
    manage: (action: EventAction) => askToManage(accountId, editor, action),
    clear,
    people: draftPeople(draft, edited.initialInvitee),
    choosePeople: (people: ClubPerson[]) => {
      editor.change({ club_people: people }, []);
      editor.field(
        'invitees',
        people.map((person) => person.id),
      );
    },
  };
}

export type EventFormState = ReturnType<typeof useEventForm>;
