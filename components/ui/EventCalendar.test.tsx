/*
 * Checks the calendar through what a rider can press or read: its labels, the month heading and
 * the days it reports. The last test leaves the rendering aside and redoes the width arithmetic of
 * a week in single precision. One mock receives the days in all the tests.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';

import { EventCalendar } from './EventCalendar';

const onChange = jest.fn();
const labels = () => screen.getAllByRole('button').map((button) => button.props.accessibilityLabel);

it('opens on the month of the chosen day, keeps its own then, and gives a pressed day', () => {
  const { rerender } = render(<EventCalendar value="2028-02-10" onChange={onChange} />);
  // Two arrows and the 29 days of a leap February; blanks and weekday names are not buttons.
  expect(labels()).toHaveLength(2 + 29);
  fireEvent.press(screen.getByLabelText('29.02.2028'));
  expect(onChange).toHaveBeenLastCalledWith('2028-02-29');

  fireEvent.press(screen.getByLabelText('Следующий месяц'));
  rerender(<EventCalendar value="2028-07-01" onChange={onChange} />);
  // One step on from February; the new July value must not move the month.
  expect(screen.getByText(/^март 2028/)).toBeTruthy();
});

it('says how much there is on a day, by the function where both are given', () => {
  const counts = new Map([['2027-01-02', 3]]);
  const { rerender } = render(
    <EventCalendar value="2027-01-01" onChange={onChange} counts={counts} />,
  );
  expect(labels()).toEqual(
    expect.arrayContaining(['01.01.2027, событий 0', '02.01.2027, событий 3']),
  );
  expect(screen.getByText('• 3')).toBeTruthy();
  rerender(
    <EventCalendar value="2027-01-01" onChange={onChange} counts={counts} countDay={() => 7} />,
  );
  expect(screen.queryByText('• 3')).toBeNull();
});

it('answers nothing while it is disabled', () => {
  // The mock is shared and an earlier test has already called it, so without clearing the last
  // expectation could fail.
  onChange.mockClear();
  render(<EventCalendar value="2027-01-01" onChange={onChange} disabled />);
  fireEvent.press(screen.getByLabelText('02.01.2027'));
  fireEvent.press(screen.getByLabelText('Следующий месяц'));
  expect(onChange).not.toHaveBeenCalled();
  expect(screen.getByText(/^январь 2027/)).toBeTruthy();
});

it('has room for all seven days of a week in a line, however a phone rounds their width', () => {
  render(<EventCalendar value="2027-01-01" onChange={onChange} />);
  const { width } = StyleSheet.flatten(screen.getByText('Вс').props.style);
  const round = Math.fround;
  // Adds seven day widths one by one, rounding after each step, and tells whether the sum passes
  // the line. At 350 wide, 14.28% gives 49.98 a day and 349.86 in all, which fits; 14.29% would
  // give about 350.1 and wrap.
  const overflows = (line: number) => {
    const day = round(round(round(parseFloat(width)) * line) * round(0.01));
    return Array.from({ length: 7 }).reduce<number>((end) => round(end + day), 0) > line;
  };
  // Line widths from 250 up to just under 625, in steps of an eighth.
  const lines = Array.from({ length: 3000 }, (_, step) => round(250 + step / 8));
  expect(lines.filter(overflows)).toEqual([]);
});
