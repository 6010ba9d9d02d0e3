import { useState } from 'react';
import { Text, View } from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { EventCalendar } from '@/components/ui/EventCalendar';
import { ui } from '@/components/ui/filterStyles';
import { periodLabels } from '@/lib/events/discoveryFilters';

import { Choices, DISCIPLINES, type FilterProps } from './Choices';

const KINDS = { all: 'Все события', race: 'Гонки', ride: 'Выезды' } as const;
/** The map never shows what is over. */
const { past: _past, ...PERIODS } = periodLabels;

export function EventFilters({ filters, onChange }: FilterProps) {
  const [picked, setPicked] = useState<'from' | 'to'>('from');
  const { kind, period, discipline } = filters;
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
        {period === 'dates' ? <Dates {...{ filters, onChange, picked, setPicked }} /> : null}
      </Choices>
      <Text style={ui.hint}>На карте — только предстоящие и текущие события.</Text>
      <Choices
        title="Дисциплина"
        options={DISCIPLINES}
        value={discipline}
        onChange={(next) => onChange({ discipline: next })}
      />
    </>
  );
}

interface DatesProps extends FilterProps {
  /** Which of the two the calendar shows and sets. */
  picked: 'from' | 'to';
  setPicked: (picked: 'from' | 'to') => void;
}

function Dates({ filters, onChange, picked, setPicked }: DatesProps) {
  const { from, to = from } = filters;
  const pick = (day: string) => {
    onChange(picked === 'from' ? { from: day, to: undefined } : { to: day });
    setPicked('to');
  };
  return (
    <>
      <View accessibilityRole="radiogroup" style={ui.wrap}>
        <Choice
          label={`С: ${from ?? 'выбрать'}`}
          selected={picked === 'from'}
          onPress={() => setPicked('from')}
        />
        <Choice
          label={`По: ${to ?? 'выбрать'}`}
          selected={picked === 'to'}
          onPress={() => setPicked('to')}
        />
      </View>
      <EventCalendar value={filters[picked]} onChange={pick} />
    </>
  );
}
