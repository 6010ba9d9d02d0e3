/*
 * Renders the hook while the identity is 'anna' and the backend's answer is mocked, then hands it
 * other owners and expects that nothing of her state remains.
 */
import { act, renderHook } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { resetDevice } from '@/test/device';

import { getChatState } from './chatSafety';
import { useChatSafety } from './useChatSafety';

jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
jest.mock('./chatSafety');

it('knows what the current account may do, and of no other one', async () => {
  resetDevice();
  setSocialAuthIdentity('anna');
  jest.mocked(getChatState).mockResolvedValue({ enabled: true } as never);
  const { result, rerender } = renderHook(useChatSafety, { initialProps: 'anna' });
  await act(async () => {});
  expect(result.current).toMatchObject({ state: { enabled: true }, loading: false });
  // Neither value equals the identity, so the query key is null and the mocked answer must not
  // show.
  for (const other of ['boris', '']) {
    rerender(other);
    await act(async () => {});
    expect(result.current).toMatchObject({ state: null, error: '', loading: false });
  }
});
