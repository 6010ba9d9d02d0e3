import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router } from 'expo-router';

import { getEventLink } from '@/lib/db/eventLinks';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import { useRecordingSelection } from '@/lib/recording/recordingSelection';
import { openAlerts, pressAlert } from '@/test/platform/alerts';
import { openedUrls } from '@/test/platform/links';
import { locationPermission, setLocation } from '@/test/platform/location';
import { interceptStatements } from '@/test/platform/sqlite';
import { ANNA, BORIS, openApp, rider, settle, type App } from '@/test/recording';

import { GoScreen } from './GoScreen';

let mockBlur = () => {};
jest.mock('expo-router', () => ({
  router: { navigate: jest.fn(), push: jest.fn() },
  useRoute: () => ({ key: 'page' }),
  useFocusEffect: (effect: () => () => void) => {
    mockBlur = effect();
  },
}));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
jest.mock('./RecordingMap', () => ({ RecordingMap: () => null }));
jest.mock('@/components/header/ProfileButton', () => ({ ProfileButton: () => null }));

const bike = (id: string, more: Partial<Motorcycle> = {}): Partial<Motorcycle> => ({
  id,
  profile_id: ANNA,
  brand: 'KTM',
  model: id,
  is_primary: false,
  ...more,
});
const EVENT = {
  kind: 'event' as const,
  id: 'e0000000-0000-4000-8000-000000000001',
  title: 'Лес под Выборгом',
  date: null,
};

let app: App;

async function open(motorcycles: Partial<Motorcycle>[]): Promise<void> {
  app = await openApp();
  app.signIn(ANNA, motorcycles);
  render(<GoScreen />);
  await act(settle);
}

const press = (name: string) =>
  act(async () => {
    fireEvent.press(screen.getByRole('button', { name }));
    await settle();
  });

beforeEach(() => {
  jest.clearAllMocks();
  setLocation({ servicesEnabled: true, background: locationPermission('granted') });
});
afterEach(() => app.session().stopSession());

test('asks which of several motorcycles, then starts the ride for the chosen event', async () => {
  await open([bike('250'), bike('300'), bike('450', { profile_id: BORIS })]);
  act(() => useRecordingSelection.getState().select(EVENT));
  screen.getByText('Лес под Выборгом');
  await press('Начать заезд');
  expect(screen.getAllByRole('radio')).toHaveLength(2);
  expect(app.session().isRecording).toBe(false);

  await act(async () => void fireEvent.press(screen.getByRole('radio', { name: 'KTM 300' })));
  screen.getByText('Изменить ›');
  await press('Начать заезд');
  const { sessionId, motorcycleId } = app.session();
  expect(motorcycleId).toBe('300');
  expect(await getEventLink(ANNA, sessionId!)).toMatchObject({ target: EVENT, dirty: true });
  expect(router.navigate).toHaveBeenCalledWith('/recording/active');
  expect(useRecordingSelection.getState().context.kind).toBe('personal');

  // While it records, the tab only leads back to it.
  await press('Вернуться к заезду');
  expect(router.navigate).toHaveBeenCalledTimes(2);
  expect(screen.queryByText('Мотоцикл из гаража')).toBeNull();
});

test('remembers the motorcycle for the next time, and forgets the event', async () => {
  await open([bike('250'), bike('300')]);
  screen.getByText('KTM 300');
  act(() => {
    useRecordingSelection.getState().select(EVENT);
    mockBlur();
  });
  expect(screen.queryByText('Лес под Выборгом')).toBeNull();
});

test('says why a ride did not start, and lets the rider try again', async () => {
  setLocation({ servicesEnabled: false });
  await open([]);
  screen.getByText('Мотоцикл не указан');
  await press('Начать заезд');
  screen.getByText(/^Геолокация выключена на телефоне/);

  setLocation({ servicesEnabled: true, background: locationPermission('undetermined') });
  await press('Начать заезд');
  await act(async () => {
    pressAlert('Не сейчас');
    await settle();
  });
  expect(openAlerts().map(({ title }) => title)).toEqual(['Запись не началась']);
  pressAlert('Настройки');
  expect(openedUrls()).toEqual(['settings:']);
  expect(screen.queryByText(/^Геолокация выключена/)).toBeNull();
  expect(app.session().isRecording).toBe(false);
});

/** The phone has room for so many writes more. */
const fill = (writes = 0) => {
  jest.spyOn(console, 'warn').mockImplementation();
  let left = writes;
  return interceptStatements((sql) => {
    if (!/^\s*(INSERT|UPDATE)/.test(sql) || sql.includes('diagnostic')) return;
    left -= 1;
    if (left < 0) throw new Error('Error code 13: database or disk is full');
  });
};
const FULL = /^На телефоне закончилось место/;

test.each([0, 1, 2])('a phone that is full after %i writes is named', async (writes) => {
  await open([]);
  const free = fill(writes);
  await press('Начать заезд');
  screen.getByText(FULL);
  free();
  await press(app.session().isRecording ? 'Вернуться к заезду' : 'Начать заезд');
  await act(() => app.session().resumeSession());
  expect(app.session()).toMatchObject({ isRecording: true, isPaused: false });
  expect(screen.queryByText(FULL)).toBeNull();
});

test('a full phone is named when it keeps an unfinished ride from going on', async () => {
  app = await openApp();
  await app.session().startSession();
  await rider().ride(5);
  app.signIn(null);
  await app.session().reconcileAccount(null);
  const free = fill();
  await open([]);
  screen.getByText(FULL);
  await press('Начать заезд');
  screen.getByText(FULL);
  free();
});
