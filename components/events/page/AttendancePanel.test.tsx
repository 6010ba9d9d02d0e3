import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import {
  getAttendanceMembers,
  setGoing,
  type AttendanceMember,
  type AttendanceRow,
} from '@/lib/events/attendance';
import { passTime } from '@/test/platform/clock';

import { PanelForAccount } from './AttendancePanel';

jest.mock('expo-router', () => ({ router: { push: jest.fn() } }));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
jest.mock('@/lib/events/attendance', () => ({
  ...jest.requireActual('@/lib/events/attendance'),
  setGoing: jest.fn(),
  getAttendanceMembers: jest.fn(),
}));

const GO = 'Поеду';
const CONFIRM = 'Подтвердить «Поеду» публично';
const LEAVE = 'Вы едете ✓ · Не поеду';
const REMOVE = 'Убрать отметку «Поеду»';
const CLOSED = 'Новая отметка закрыта.';

const row = (fields: Partial<AttendanceRow>): AttendanceRow => ({
  kind: 'event',
  id: 'race',
  going: false,
  public_going: false,
  saved: false,
  closed: false,
  count: 2,
  friend_count: 0,
  friends: [],
  managed: false,
  ...fields,
});

function show(
  fields: Partial<AttendanceRow>,
  props: Partial<Parameters<typeof PanelForAccount>[0]> = {},
) {
  const known = row(fields);
  const data = {
    rows: { 'event:race': known },
    loading: false,
    error: '',
    load: async () => ({ 'event:race': known }),
    identity: 'anna',
    get: () => known,
  };
  const state = { kind: 'event', id: 'race', cancelled: false, past: false } as const;
  render(<PanelForAccount {...state} data={data} {...props} />);
}

beforeEach(() => setSocialAuthIdentity('anna'));

test.each([
  ['a newcomer', {}, {}, [GO]],
  ['a newcomer who comes too late', { closed: true }, {}, [CLOSED]],
  ['who has no invitation', {}, { canRespond: false }, []],
  ['who goes unseen', { going: true }, {}, [CONFIRM, LEAVE]],
  ['who goes unseen, when it is closed', { going: true, closed: true }, {}, [LEAVE]],
  ['who goes', { going: true, public_going: true }, {}, [LEAVE]],
  ['who went', { going: true, public_going: true, closed: true }, { past: true }, [REMOVE]],
  ['who stayed at home', { closed: true }, { cancelled: true }, []],
])('offers %s what is possible', (_, fields, props, offered) => {
  show(fields, props);
  const shown = [GO, CONFIRM, LEAVE, REMOVE, CLOSED].filter((text) => screen.queryByText(text));
  expect(shown).toEqual(offered);
});

test('keeps the list that it has when no more of it comes', async () => {
  const riders = Array.from({ length: 50 }, (_, id) => ({ profile_id: `${id}`, name: `Р${id}` }));
  jest.mocked(getAttendanceMembers).mockResolvedValueOnce(riders as AttendanceMember[]);
  show({ count: 60 });
  await act(async () => fireEvent.press(screen.getByText('Кто едет · 60')));
  jest.mocked(getAttendanceMembers).mockRejectedValueOnce(new Error('network'));
  await act(async () => fireEvent.press(screen.getByText('Показать ещё')));
  expect(screen.getByText(/^Не удалось подтвердить планы/)).toBeOnTheScreen();
  expect(screen.getByText('Р49')).toBeOnTheScreen();
});

test('takes two presses of a glove as one', async () => {
  jest.mocked(setGoing).mockClear();
  show({ going: true, public_going: true });
  const finger = { nativeEvent: { pageX: 200, pageY: 600 } };
  const press = () => act(async () => fireEvent.press(screen.getByText(LEAVE), finger));
  await press();
  passTime(300);
  await press();
  expect(setGoing).toHaveBeenCalledTimes(1);
  passTime(600);
  await press();
  expect(setGoing).toHaveBeenCalledTimes(2);
});

test('tells what the server has when an answer is lost', async () => {
  jest.mocked(setGoing).mockRejectedValueOnce(new Error('network'));
  const onChanged = jest.fn();
  show({ going: true, public_going: true }, { onChanged });
  await act(async () => fireEvent.press(screen.getByText(LEAVE)));
  expect(screen.getByText(/^Не удалось подтвердить планы/)).toBeOnTheScreen();
  expect(onChanged.mock.calls).toEqual([[true]]);
});
