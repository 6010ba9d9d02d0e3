import { useRouter } from 'expo-router';
import { useRef, useState } from 'react';

import { useLeadOn } from '@/components/header/useLeadOn';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { hasCode } from '@/lib/backend/failureText';
import { clubError } from '@/lib/clubs/clubErrors';
import type { ClubPerson } from '@/lib/clubs/clubPeople';
import type { EventInput, SocialEvent } from '@/lib/events/event';
import {
  draftInput,
  draftPeople,
  initialDraft,
  moveStart,
  rideDraft,
  type EventDraft,
} from '@/lib/events/eventDraft';
import { eventFieldErrors, type EventFieldErrors } from '@/lib/events/eventInput';
import { isRestorable, publishEvent, restoreEvent, saveEvent } from '@/lib/events/eventsApi';
import { eventEditingEnded } from '@/lib/events/eventTiming';
import { socialError } from '@/lib/events/socialError';
import { showAlert } from '@/lib/platform/alerts';
import { serverTime } from '@/lib/time/serverTime';
import { useNow } from '@/lib/time/useNow';

import { useDraft, type DraftOptions } from './useDraft';
import { useEventManagement } from './useEventManagement';

export interface EventFormOptions extends DraftOptions {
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

/** The field whose error goes away when a part of the draft changes. */
function errorKey(name: keyof EventDraft): keyof EventInput {
  if (name === 'date' || name === 'time') return 'starts_at';
  if (name === 'endDate' || name === 'endTime') return 'duration_minutes';
  return name;
}

export function useEventForm(options: EventFormOptions) {
  const { accountId, event: given, initialInvitee, reveal } = options;
  const router = useRouter();
  const leadOn = useLeadOn();
  const { busy, run } = useOneAtATime();
  const [event, setEvent] = useState(given);
  const mode = modeOf(event, useNow('minute'));
  const { id, draft, setDraft, isLoaded, ...device } = useDraft(options);
  const [error, setError] = useState('');
  const [errors, setErrors] = useState<EventFieldErrors>({});
  /** What has gone out first under an id: its answer may have been lost. */
  const sent = useRef<{ id: string; input: EventInput }>(null);

  const change = (changes: Partial<EventDraft>, mended: readonly (keyof EventInput)[]) => {
    setDraft((current) => ({ ...current, ...changes }));
    setErrors((current) => {
      const rest = { ...current };
      for (const key of mended) delete rest[key];
      return rest;
    });
  };
  const field = <Name extends keyof EventDraft>(name: Name, value: EventDraft[Name]) => {
    change(name === 'date' ? moveStart(draft, value as string) : { [name]: value }, [
      errorKey(name),
    ]);
    setError('');
  };
  const showErrors = (found: EventFieldErrors) => {
    setErrors(found);
    const [first, ...others] = Object.keys(found) as (keyof EventInput)[];
    if (first) reveal([first, ...others]);
  };

  /** The input, unless something in it has to be mended first. */
  function checkedInput(): EventInput | null {
    const isNew = mode === 'create';
    const { input, errors: wrongTimes } = draftInput(isNew ? rideDraft(draft) : draft);
    if (!input) {
      showErrors(wrongTimes);
      return null;
    }
    const found = eventFieldErrors(input, serverTime(), { editing: !isNew });
    if (isNew && draft.audience === 'invite' && draft.invitees.length === 0) {
      setError('Выберите хотя бы одного райдера для приглашения.');
      return null;
    }
    if (isNew && (draft.public_lat == null || draft.public_lng == null)) {
      found.public_lat = 'Поставьте точку на карте, чтобы участники нашли место выезда.';
    }
    showErrors(found);
    return Object.keys(found).length > 0 ? null : input;
  }

  function showFailure(failure: unknown): void {
    const isTaken = hasCode(failure, 'revision_conflict');
    // An earlier outing went out under this id, perhaps this very one: the rider decides whether
    // there shall be another.
    if (mode === 'create' && isTaken) device.renewId();
    const hasClub = draft.club_people?.some((person) => person.club_id);
    setError(hasClub && !isTaken ? clubError(failure) : socialError(failure));
  }

  async function send(input: EventInput): Promise<void> {
    const isCurrent = whileAccount(accountId);
    const earlier = sent.current?.id === id ? sent.current.input : null;
    try {
      // If the answer gets lost, the same draft under the same id is what makes it good.
      await device.keep();
      if (!isCurrent()) return;
      sent.current = { id, input: earlier ?? input };
      const saved =
        mode === 'restore'
          ? await restoreEvent(event!, input)
          : event
            ? await saveEvent(id, input, event.revision)
            : await publishEvent(id, input, earlier);
      if (!isCurrent()) return;
      await device.forget().catch(() => undefined);
      leadOn(() => router.dismissTo(`/event/${saved.id}`));
    } catch (failure) {
      showFailure(failure);
    }
  }

  const submit = () =>
    run(async () => {
      if (mode === 'locked') return;
      setError('');
      const input = checkedInput();
      if (!input) return;
      if (mode !== 'restore') {
        await send(input);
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
            onPress: () => void (isCurrent() && run(() => send(input))),
          },
        ],
      );
    });

  const clear = () => {
    showAlert('Очистить черновик?', 'Все поля этого выезда будут очищены на устройстве.', [
      { text: 'Оставить', style: 'cancel' },
      {
        text: 'Очистить',
        style: 'destructive',
        onPress: () => {
          setDraft(initialDraft());
          device.renewId();
          setError('');
          setErrors({});
        },
      },
    ]);
  };

  const manage = useEventManagement({
    accountId,
    event,
    run,
    onError: setError,
    onCancelled: setEvent,
  });

  return {
    mode,
    event,
    draft,
    isLoaded,
    busy,
    disabled: busy || mode === 'locked',
    error,
    errors,
    field,
    change,
    showErrors,
    submit,
    manage,
    clear,
    people: draftPeople(draft, initialInvitee),
    choosePeople: (people: ClubPerson[]) => {
      change({ invitees: people.map((person) => person.id), club_people: people }, []);
      setError('');
    },
  };
}

export type EventFormState = ReturnType<typeof useEventForm>;
