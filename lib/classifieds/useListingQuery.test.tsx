/*
 * Checks that a new source clears the old answer at once, not only when its own arrives.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';

import { useListingQuery } from './useListingQuery';

jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

it('never shows one listing in place of another', async () => {
  setSocialAuthIdentity('anna');
  const { result, rerender } = renderHook(
    (source: () => Promise<string>) => useListingQuery('anna', source),
    { initialProps: async () => 'boots' },
  );
  await waitFor(() => expect(result.current.data).toBe('boots'));

  // Keeps the second source open until the test answers it, so that the time in between can be
  // looked at.
  let answer = (_listing: string) => {};
  const helmet = new Promise<string>((resolve) => (answer = resolve));
  rerender(() => helmet);
  // "boots" must be gone here already.
  expect(result.current).toMatchObject({ data: undefined, loading: true });
  await act(async () => answer('helmet'));
  expect(result.current).toMatchObject({ data: 'helmet', loading: false });
});
