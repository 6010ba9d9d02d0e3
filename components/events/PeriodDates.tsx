import { useState } from 'react';
import { View } from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { EventCalendar } from '@/components/ui/EventCalendar';
import { ui } from '@/components/ui/filterStyles';

interface PeriodDatesProps {
  from: string | undefined;
  to: string | undefined;
  onChange: (dates: { from?: string; to?: string }) => void;
}

/** The first and the last day of a period, picked one after the other. */
export function PeriodDates({ from, to, onChange }: PeriodDatesProps) {
  const [picked, setPicked] = useState<'from' | 'to'>('from');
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
          label={`По: ${to ?? from ?? 'выбрать'}`}
          selected={picked === 'to'}
          onPress={() => setPicked('to')}
        />
      </View>
      <EventCalendar value={picked === 'from' ? from : to} onChange={pick} />
    </>
  );
}
