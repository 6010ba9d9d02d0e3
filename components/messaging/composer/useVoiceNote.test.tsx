import { act, renderHook } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { setAppActivity } from '@/test/platform/appState';

import { useVoiceNote } from './useVoiceNote';

const ANNA = '5eed0000-0000-4000-8000-000000000001';

it('records once the phone has asked for the microphone, until the rider leaves', async () => {
  setSocialAuthIdentity(ANNA);
  const { result } = renderHook(() => useVoiceNote(ANNA, async () => {}));
  await act(() => result.current.start());
  expect(result.current.isRecording).toBe(true);
  await act(async () => setAppActivity('background'));
  expect(result.current.isRecording).toBe(false);
});
