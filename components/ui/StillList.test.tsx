import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { View } from 'react-native';

import { forgetTap } from '@/lib/platform/taps';
import { resetDevice } from '@/test/device';
import { passTime } from '@/test/platform/clock';

import { Action } from './Action';
import { StillList } from './StillList';

let answered: string[];
beforeEach(() => {
  resetDevice();
  forgetTap();
  answered = [];
});

function List({ rows, choice = 'Входящие' }: { rows: string[]; choice?: string }) {
  return (
    <StillList
      data={rows}
      choice={choice}
      keyExtractor={(name) => name.split(' ')[0]!}
      renderItem={({ item: name }) => (
        <Action title={name} onPress={() => void answered.push(name)} />
      )}
      ListHeaderComponent={<View testID="header" />}
    />
  );
}

const nameOf = ({ props }: { props: { accessibilityLabel?: string } }) => props.accessibilityLabel;
const buttons = () => screen.getAllByRole('button', { includeHiddenElements: true });
/** All that has a place, from the top, and what of it screen readers find. */
const places = () => buttons().map(nameOf);
const open = () => screen.getAllByRole('button').map(nameOf);

let pageY = 0;
function press(name: string) {
  // Always elsewhere than the last one, as another row is.
  const nativeEvent = { pageX: 100, pageY: (pageY += 100) };
  fireEvent(screen.root, 'startShouldSetResponderCapture');
  fireEvent.press(
    buttons().find((button) => nameOf(button) === name)!,
    { nativeEvent },
  );
}
const wait = (ms: number) => act(() => passTime(ms));

it('leaves an answered row in its place, spent, until the fingers rest', () => {
  render(<List rows={['Анна', 'Борис', 'Вера', 'Глеб']} />);
  press('Анна');
  screen.rerender(<List rows={['Борис', 'Вера', 'Глеб']} />);
  wait(4000);
  expect(places()).toEqual(['Анна', 'Борис', 'Вера', 'Глеб']);
  expect(open()).toEqual(['Борис', 'Вера', 'Глеб']);
  press('Анна');
  press('Борис');
  screen.rerender(<List rows={['Вера (занята)', 'Глеб']} />);
  wait(4000);
  expect(places()).toEqual(['Анна', 'Борис', 'Вера (занята)', 'Глеб']);
  expect(answered).toEqual(['Анна', 'Борис']);
  wait(1500);
  expect(places()).toEqual(['Вера (занята)', 'Глеб']);
});

it('keeps the rows above the screen until the rider scrolls back', () => {
  const scrollTo = (index: number) =>
    fireEvent(screen.getByTestId('header'), 'viewableItemsChanged', { viewableItems: [{ index }] });
  render(<List rows={['Анна', 'Борис', 'Вера', 'Глеб']} />);
  press('Анна');
  screen.rerender(<List rows={['Борис', 'Вера', 'Глеб']} />);
  scrollTo(2);
  wait(6000);
  expect(places()).toEqual(['Анна', 'Борис', 'Вера', 'Глеб']);
  scrollTo(0);
  wait(100);
  expect(places()).toEqual(['Борис', 'Вера', 'Глеб']);
});

it.each([
  ['a new row on top', () => screen.rerender(<List rows={['Яна', 'Анна', 'Борис']} />)],
  ['the header', () => fireEvent(screen.getByTestId('header').parent!, 'layout')],
])('takes no press right after %s has moved the others, nor after such a press', (_, move) => {
  render(<List rows={['Анна', 'Борис']} />);
  move();
  wait(100);
  press('Борис');
  expect(answered).toEqual([]);
  wait(300);
  press('Борис');
  wait(300);
  press('Борис');
  expect(answered).toEqual([]);
  wait(500);
  press('Борис');
  expect(answered).toEqual(['Борис']);
});

it.each([
  ['the last row has gone', <List key="list" rows={['Анна', 'Борис']} />],
  ['the rider looks at something else', <List key="list" rows={['Вера']} choice="Отправленные" />],
])('shows at once that %s', (_, next) => {
  render(<List key="list" rows={['Анна', 'Борис', 'Вера']} />);
  press('Вера');
  screen.rerender(next);
  expect(places()).toEqual(next.props.rows);
});
