/*
 * Tests the recovery sheet against the session store, with expo-router mocked. Each test starts
 * from the same interrupted, paused ride of the signed-in account, overrides the store fields or
 * actions it needs, and then checks texts, store state or routes.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router } from 'expo-router';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { useSessionStore, type SessionStore } from '@/lib/stores/sessionStore';
import { resetDevice } from '@/test/device';

import { RecordingRecoverySheet } from './RecordingRecoverySheet';

/**
 * Jest hoists the mock above the imports and lets its factory use outer variables only if their
 * names begin with "mock". The value is read at each useSegments call, so a test can change the
 * area before it renders.
 */
let mockArea = '(tabs)';
jest.mock('expo-router', () => ({
  router: { navigate: jest.fn(), push: jest.fn() },
  useSegments: () => [mockArea],
}));

const update = (state: Partial<SessionStore>) => act(() => useSessionStore.setState(state));
/**
 * The async act lets promises settle that the press has started, before the test goes on.
 */
const press = (name: string) =>
  act(async () => void fireEvent.press(screen.getByRole('button', { name })));

async function show(state: Partial<SessionStore> = {}) {
  update(state);
  render(<RecordingRecoverySheet />);
  await act(async () => {});
}

// 1500 metres, 125 seconds and an empty points list give the summary "1.50 км · 2 мин 5 с · 0
// точек" that is checked below.
beforeEach(() => {
  resetDevice();
  jest.clearAllMocks();
  mockArea = '(tabs)';
  setSocialAuthIdentity('anna');
  update({
    sessionId: 'ride',
    ownerId: 'anna',
    isRecording: true,
    isPaused: true,
    recoveryNotice: true,
    recoveryStatus: 'interrupted',
    distance: 1500,
    elapsed: 125,
    points: [],
  });
});

test.each([
  ['Запись восстановлена', 'К записи', { isPaused: false, recoveryStatus: 'resumed' }],
  ['Запись не возобновилась', 'Продолжить запись', { recoveryStatus: 'interrupted' }],
  ['Заезд на паузе', 'Продолжить запись', { recoveryStatus: 'paused' }],
] as const)('"%s" offers "%s"', async (title, next, state) => {
  await show(state);
  screen.getByRole('header', { name: title });
  screen.getByRole('button', { name: next });
  screen.getByText('Сохранено: 1.50 км · 2 мин 5 с · 0 точек');
});

test('carries on with the ride, once GPS runs', async () => {
  // Resolves without clearing isPaused, so the sheet has to go by the store and not by the settled
  // promise.
  const resumeSession = jest.fn(async () => {});
  await show({ resumeSession });
  await press('Продолжить запись');
  screen.getByText(/^Не удалось запустить GPS/);
  expect(router.navigate).not.toHaveBeenCalled();

  resumeSession.mockImplementation(async () => update({ isPaused: false }));
  await press('Продолжить запись');
  expect(useSessionStore.getState().recoveryNotice).toBe(false);
  expect(router.navigate).toHaveBeenCalledWith('/recording/active');
});

test('finishes the ride; meanwhile nothing else can be pressed', async () => {
  // Takes the resolver of stopSession, which keeps the ride in the middle of finishing while the
  // other buttons are tried.
  let finish = (_id: string) => {};
  await show({ stopSession: () => new Promise((resolve) => (finish = resolve)) });
  await press('Завершить и сохранить');
  await press('Решу позже');
  await press('Закрыть');
  expect(useSessionStore.getState().recoveryNotice).toBe(true);
  await act(async () => finish('ride'));
  expect(router.push).toHaveBeenCalledWith('/session/ride');
});

// An unrecognised error gets the general sentence about finishing, one about a full disk gets its
// own.
test.each([
  ['disk', 'Не удалось завершить и сохранить заезд. Повторите попытку.'],
  ['database or disk is full', /^На телефоне закончилось место/],
])('a ride that could not be finished stays, with the reason (%s)', async (message, reason) => {
  await show({ stopSession: () => Promise.reject(new Error(message)) });
  await press('Завершить и сохранить');
  screen.getByText(reason);
  await press('Решу позже');
  // Deciding later drops the notice but leaves the ride paused.
  expect(useSessionStore.getState()).toMatchObject({ recoveryNotice: false, isPaused: true });
});

test('says nothing to another account, nor before the rider is in', async () => {
  mockArea = '(auth)';
  await show();
  expect(screen.queryByRole('header')).toBeNull();
  mockArea = '(tabs)';
  await show({ ownerId: 'boris' });
  expect(screen.queryByRole('header')).toBeNull();
});
