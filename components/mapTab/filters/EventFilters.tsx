import { Text } from 'react-native';

import { FriendsFilter } from '@/components/events/FriendsFilter';
import { PeriodDates } from '@/components/events/PeriodDates';
import { Choices } from '@/components/ui/Choices';
import { ui } from '@/components/ui/filterStyles';
import { DISCIPLINE_CHOICES, periodLabels } from '@/lib/events/discoveryFilters';

import type { FilterProps } from './filterProps';

const KINDS = { all: 'Все события', race: 'Гонки', ride: 'Выезды' } as const;
/** The map never shows what is over. */
const { past: _past, ...PERIODS } = periodLabels;

export function EventFilters({ filters, onChange }: FilterProps) {
  const { kind, period, from, to, friends, discipline } = filters;
  return (
    <>
      <Choices
        title="Тип события"
        options={KINDS}
        value={kind}
        onChange={(next) => onChange({ kind: next })}
      />
      <Choices
        title="Когда"
        options={PERIODS}
        value={period === 'past' ? 'upcoming' : period}
        onChange={(next) => onChange({ period: next })}
      >
        {period === 'dates' ? <PeriodDates from={from} to={to} onChange={onChange} /> : null}
      </Choices>
      <Text style={ui.hint}>На карте — только предстоящие и текущие события.</Text>
      <FriendsFilter
        friends={friends}
        hint="Войдите, чтобы видеть события друзей."
        onChange={(next) => onChange({ friends: next })}
      />
      <Choices
        title="Дисциплина"
        options={DISCIPLINE_CHOICES}
        value={discipline}
        onChange={(next) => onChange({ discipline: next })}
      />
    </>
  );
}
