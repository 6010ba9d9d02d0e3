import { act, renderHook } from '@testing-library/react-native';

import { callBackend } from '@/lib/account/callBackend';
import { setSocialAuthIdentity, useSocialAuthIdentity } from '@/lib/account/identity';
import { resetDevice } from '@/test/device';

import { useRiderDirectory } from './useRiderDirectory';

jest.mock('@/lib/account/callBackend');

const HOMES: Record<string, string> = { anna: 'Тверская область', boris: 'Карелия' };

it('has nobody while nobody is signed in, and begins anew for the next account', async () => {
  resetDevice();
  jest
    .mocked(callBackend)
    .mockImplementation(async (_name, { p_id, p_region }) =>
      p_id ? { region: HOMES[p_id as string] } : [{ id: `somebody of ${p_region}` }],
    );
  const { result } = renderHook(() => useRiderDirectory(useSocialAuthIdentity()));
  const nobody = { rows: [], loading: 'idle', error: null, ready: false };
  expect(result.current).toMatchObject(nobody);

  for (const [account, region] of Object.entries(HOMES)) {
    await act(async () => setSocialAuthIdentity(account));
    expect(result.current).toMatchObject({
      filters: { region, discipline: '' },
      rows: [{ id: `somebody of ${region}` }],
    });
    act(() => result.current.setFilters((filters) => ({ ...filters, discipline: 'mx' })));
  }
  await act(async () => setSocialAuthIdentity(null));
  expect(result.current).toMatchObject(nobody);
});
