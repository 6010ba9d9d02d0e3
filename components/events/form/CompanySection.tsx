import { useState } from 'react';
import { Text } from 'react-native';

import { ClubRiderPicker } from '@/components/clubs/ClubRiderPicker';
import { Action } from '@/components/ui/Action';
import { TYPE } from '@/components/ui/tokens';
import { EVENT_AUDIENCES } from '@/lib/events/event';

import { ChoiceGroup } from './ChoiceGroup';
import type { EventFormState } from './useEventForm';

const AUDIENCE_HINTS = {
  everyone: 'Выезд доступен всем. Можно также адресно пригласить людей.',
  friends:
    'Выезд видят только подтверждённые друзья автора. Для одноклубников, которых нет в друзьях, выберите «По приглашению».',
  invite: 'Условия видят выбранные люди. Участие и чат откроются после принятия приглашения.',
} as const;

interface CompanySectionProps {
  form: EventFormState;
  initialClub?: string;
  /** The form was opened to invite someone. */
  startsOpen: boolean;
}

/** Who sees the outing, and who is asked to come. Both are settled once it is published. */
export function CompanySection({ form, initialClub, startsOpen }: CompanySectionProps) {
  const { draft, disabled, people } = form;
  const [isOpen, setIsOpen] = useState(startsOpen);
  if (form.event) {
    return (
      <>
        <Text style={TYPE.strong}>{EVENT_AUDIENCES[form.event.audience]}</Text>
        <Text style={TYPE.caption}>
          Приватность задана при публикации. Приглашениями можно управлять в карточке выезда.
        </Text>
      </>
    );
  }
  const isForInvited = draft.audience === 'invite';
  const link = isOpen
    ? 'Скрыть приглашённых'
    : `Пригласить райдеров · ${people.length || 'необязательно'}`;
  return (
    <>
      <ChoiceGroup
        options={EVENT_AUDIENCES}
        isSelected={(audience) => audience === draft.audience}
        onPress={(audience) => form.field('audience', audience)}
        disabled={disabled}
      />
      <Text style={TYPE.caption}>{AUDIENCE_HINTS[draft.audience]}</Text>
      {isForInvited ? null : (
        <Action title={link} disabled={disabled} onPress={() => setIsOpen(!isOpen)} />
      )}
      {isForInvited || isOpen ? (
        <ClubRiderPicker
          value={people}
          onChange={form.choosePeople}
          disabled={disabled}
          initialClub={initialClub}
        />
      ) : null}
    </>
  );
}
