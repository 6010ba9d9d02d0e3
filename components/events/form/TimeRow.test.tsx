/*
 * Types into TimeRow and checks the text twice: while typing, when characters other than digits
 * and colons are dropped, and after blur, when the parts around a colon are padded.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';

import { TimeRow } from './TimeRow';

/**
 * Keeps the time in state, since TimeRow shows the `time` it is given; with a constant the typed
 * text wouldn't appear.
 */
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
  ['9:30', '9:30', '09:30'],
  ['7:5', '7:5', '07:05'],
  ['18ч:30', '18:30', '18:30'],
  ['930', '930', '930'],
])('typed as %s, the time shows as %s and then as %s', (typed, shown, left) => {
  render(<Start />);
  const field = screen.getByLabelText('Время начала');
  fireEvent.changeText(field, typed);
  expect(field.props.value).toBe(shown);
  fireEvent(field, 'blur');
  expect(field.props.value).toBe(left);
});
