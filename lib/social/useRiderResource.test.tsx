import { act, renderHook } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';

import { useRiderResource } from './useRiderResource';

jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

const FAILURE = new Error('no network');
const join = (shown: string[], more: string[]) => [...shown, ...more];

/** Rides that come page by page, as the test answers. */
async function open() {
  const asked: { resolve(page: string[]): void; reject(error: Error): void }[] = [];
  const load = () =>
    new Promise<string[]>((resolve, reject) => {
      asked.push({ resolve, reject });
    });
  const { result } = renderHook(() => useRiderResource('anna', load));
  const after = (event: () => unknown) =>
    act(async () => {
      event();
      await new Promise(setImmediate);
    });
  await after(() => {});
  await after(() => asked[0]!.resolve(['first']));
  return { asked, load, after, shown: () => result.current };
}

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity('anna');
});

it('joins one page at a time to what is shown', async () => {
  const { asked, load, after, shown } = await open();
  await after(() => {
    void shown().run(load, join);
    void shown().run(load, join);
  });
  expect(asked).toHaveLength(2);
  expect(shown()).toMatchObject({ data: ['first'], loading: true });
  await after(() => asked[1]!.resolve(['second']));
  expect(shown()).toMatchObject({ data: ['first', 'second'], loading: false, error: false });
});

it('shows nothing after a failure until all is loaded anew', async () => {
  const { asked, load, after, shown } = await open();
  await after(() => void shown().run(load, join));
  await after(() => asked[1]!.reject(FAILURE));
  expect(shown()).toMatchObject({ data: null, loading: false, error: true });
  await after(() => void shown().run());
  expect(shown()).toMatchObject({ data: null, loading: true, error: false });
  await after(() => asked[2]!.resolve(['first']));
  expect(shown()).toMatchObject({ data: ['first'], loading: false });
});

it('begins anew at the return to the app, and drops what was on its way', async () => {
  const { asked, load, after, shown } = await open();
  await after(() => void shown().run(load, join));
  await after(() => setAppActivity('background'));
  await after(() => setAppActivity('active'));
  expect(shown()).toMatchObject({ data: null, loading: true });
  await after(() => asked[1]!.resolve(['second']));
  await after(() => asked[2]!.resolve(['first']));
  expect(shown()).toMatchObject({ data: ['first'], loading: false });
});
