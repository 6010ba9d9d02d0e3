import { fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';

import { TimeRow } from './TimeRow';

function Start() {
  const [time, setTime] = useState('');
  return (
    <TimeRow
      label="Начало"
      dateLabel="Дата начала"
      timeLabel="Время начала"
      date="2026-05-09"
      time={time}
      disabled={false}
      isOpen={false}
      onToggle={() => {}}
      onDate={() => {}}
      onTime={setTime}
    />
  );
}

test.each([
  ['1830', '18:30'],
  ['730', '07:30'],
  ['7.5', '07:05'],
  ['18-30', '18:30'],
  ['09:00', '09:00'],
])('a keyboard without a colon is enough for the time: %s', (typed, time) => {
  render(<Start />);
  const field = screen.getByLabelText('Время начала');
  fireEvent.changeText(field, typed);
  fireEvent(field, 'blur');
  expect(field.props.value).toBe(time);
});
