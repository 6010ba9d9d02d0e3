/*
 * Checks that a recording ends when the rider leaves, once by sending the app to the background
 * and once by taking focus from the page.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { setAppActivity } from '@/test/platform/appState';

import { useVoiceNote } from './useVoiceNote';

const ANNA = '5eed0000-0000-4000-8000-000000000001';

/**
 * Jest lifts `jest.mock` above the imports and lets its factory use outer variables only when
 * their names begin with `mock`.
 */
let mockIsFocused = true;
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => mockIsFocused }));

it.each([
  ['the app', () => setAppActivity('background')],
  ['the page', () => void (mockIsFocused = false)],
])('records once the phone has asked, until the rider leaves %s', async (_, leave) => {
  setAppActivity('active');
  setSocialAuthIdentity(ANNA);
  const { result, rerender } = renderHook(() => useVoiceNote(ANNA, async () => {}));
  await act(() => result.current.start());
  expect(result.current.isRecording).toBe(true);
  await act(async () => leave());
  // Changing a plain variable renders nothing, so the hook sees the lost focus only through this.
  rerender({});
  await waitFor(() => expect(result.current.isRecording).toBe(false));
});
