import { act, renderHook } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { reopenPage } from '@/lib/platform/useReopening';
import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';

import { createScopedQueryCache } from './queries';
import { useQuery, type QueryState } from './useQuery';

let mockIsFocused = true;
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => mockIsFocused }));

type Options = Parameters<typeof useQuery<string>>[2];

interface Question {
  key: string;
  signal: AbortSignal;
  answer(text: string): void;
  fail(error: Error): void;
}

const settle = () => new Promise<void>((resolve) => setImmediate(resolve));
const FAILURE = new Error('no network');

/** A screen that shows a text of the server, which the test answers. */
async function open(options?: Options) {
  const asked: Question[] = [];
  const { result, rerender } = renderHook(
    ({ id }: { id: string | null }) =>
      useQuery<string>(
        id,
        (signal) =>
          new Promise((answer, fail) => asked.push({ key: id ?? '', signal, answer, fail })),
        options,
      ),
    { initialProps: { id: 'first' } },
  );
  const after = (event: () => unknown) =>
    act(async () => {
      event();
      await settle();
    });
  await after(() => {});
  return {
    asked,
    after,
    shown: () => result.current as QueryState<string>,
    show: (id: string | null) => after(() => rerender({ id })),
    focus(isFocused: boolean) {
      mockIsFocused = isFocused;
      return after(() => rerender({ id: 'first' }));
    },
  };
}

beforeEach(() => {
  resetDevice();
  mockIsFocused = true;
  setSocialAuthIdentity('anna');
});

it('keeps what it shows while it is read again, and says when that fails', async () => {
  const { asked, after, shown } = await open();
  expect(shown()).toMatchObject({ data: undefined, isLoading: true });
  await after(() => asked[0]!.answer('one'));
  expect(shown()).toMatchObject({ data: 'one', isLoading: false, isRefreshing: false });

  await after(() => void shown().reload());
  expect(shown()).toMatchObject({ data: 'one', isRefreshing: true });
  await after(() => asked[1]!.fail(FAILURE));
  expect(shown()).toMatchObject({
    data: 'one',
    error: FAILURE,
    isStale: true,
    isRefreshing: false,
  });

  await after(() => void shown().reload());
  expect(shown()).toMatchObject({ error: FAILURE, isStale: true, isRefreshing: true });
  await after(() => asked[2]!.answer('two'));
  expect(shown()).toMatchObject({ data: 'two', error: null, isStale: false });
});

it('says why the first try failed until the second one ends', async () => {
  const { asked, after, shown } = await open();
  await after(() => asked[0]!.fail(FAILURE));
  expect(shown()).toMatchObject({ error: FAILURE, isLoading: false });
  await after(() => void shown().reload());
  expect(shown()).toMatchObject({ error: FAILURE, isLoading: true });
  await after(() => asked[1]!.answer('one'));
  expect(shown()).toMatchObject({ data: 'one', error: null, isLoading: false });
});

it('says after 20 seconds that nothing came, and shows what comes later', async () => {
  const { asked, after, shown } = await open({ everyMs: 15_000 });
  await after(() => passTime(20_000));
  expect(shown()).toMatchObject({ data: undefined, isLoading: false, isStale: false });
  expect(shown().error).toEqual(new Error('Сервер не ответил вовремя. Повторите загрузку.'));
  await after(() => passTime(20_000));
  expect(asked).toHaveLength(1);
  await after(() => asked[0]!.answer('one'));
  expect(shown()).toMatchObject({ data: 'one', error: null });

  // A connection may also have died unnoticed.
  await after(() => passTime(15_000));
  await after(() => passTime(120_000));
  expect(asked.map(({ signal }) => signal.aborted)).toEqual([false, true]);
  await after(() => passTime(15_000));
  expect(asked).toHaveLength(3);
});

it('reads again what is missing when the network is back', async () => {
  const { asked, after, shown } = await open({ everyMs: 30_000 });
  await after(() => setNetwork('online'));
  expect(asked).toHaveLength(1);
  const loseNetwork = async () => {
    await after(() => setNetwork('offline'));
    await after(() => setNetwork('online'));
  };
  await loseNetwork();
  expect(asked.map(({ signal }) => signal.aborted)).toEqual([true, false]);
  await after(() => asked[1]!.answer('one'));
  expect(shown()).toMatchObject({ data: 'one', error: null });
  await loseNetwork();
  expect(asked).toHaveLength(2);
  // What hangs since then would keep the next reads waiting.
  await after(() => passTime(30_000));
  await loseNetwork();
  expect(asked.map(({ signal }) => signal.aborted)).toEqual([true, false, true, false]);
});

it('reads again what fails on the line that is back, unless that is a refusal', async () => {
  const { asked, after, shown } = await open();
  await after(() => setNetwork('offline'));
  await after(() => setNetwork('online'));
  await after(() => asked[1]!.fail(FAILURE));
  await after(() => passTime(2000));
  expect(shown()).toMatchObject({ error: FAILURE, isLoading: false });
  // A slow answer isn't asked for twice.
  await after(() => passTime(3000));
  expect(asked).toHaveLength(3);
  await after(() => asked[2]!.fail(Object.assign(new Error('forbidden'), { code: 'P0001' })));
  await after(() => passTime(5000));
  expect(asked).toHaveLength(3);
});

it('reads at its interval, one at a time, and only while the rider looks', async () => {
  const { asked, after, shown, focus } = await open({ everyMs: 30_000 });
  await after(() => asked[0]!.answer('one'));
  await after(() => passTime(30_000));
  expect(asked).toHaveLength(2);
  await after(() => passTime(15_000));
  await after(() => asked[1]!.answer('two'));

  await after(() => setAppActivity('background'));
  await after(() => passTime(300_000));
  expect(asked).toHaveLength(2);
  await after(() => setAppActivity('active'));
  expect(asked).toHaveLength(3);

  await focus(false);
  expect(asked[2]!.signal.aborted).toBe(true);
  await after(() => passTime(300_000));
  expect(asked).toHaveLength(3);
  await focus(true);
  expect(asked).toHaveLength(4);
  expect(shown()).toMatchObject({ data: 'two', error: null, isStale: false });
});

it('reads at once when a push leads to the screen that is open', async () => {
  const { asked, after, focus } = await open();
  await after(() => asked[0]!.answer('one'));
  await after(reopenPage);
  expect(asked).toHaveLength(2);
  await focus(false);
  await after(reopenPage);
  expect(asked).toHaveLength(2);
});

it('lets the newest request win, and what a command has answered', async () => {
  const { asked, after, shown } = await open();
  await after(() => void shown().reload());
  await after(() => asked[1]!.answer('new'));
  await after(() => asked[0]!.answer('old'));
  expect(shown().data).toBe('new');

  await after(() => void shown().reload());
  await after(() => shown().replace('changed'));
  await after(() => asked[2]!.answer('from before the change'));
  expect(shown()).toMatchObject({ data: 'changed', isRefreshing: false });
});

it('never shows what belongs to another key or account', async () => {
  const { asked, after, shown, show } = await open();
  await after(() => asked[0]!.answer('one'));
  const { replace } = shown();
  await show('second');
  await after(() => replace('late'));
  expect(shown()).toMatchObject({ data: undefined, isLoading: true });
  await after(() => asked[1]!.answer('two'));
  expect(shown().data).toBe('two');

  await after(() => {
    setSocialAuthIdentity('boris');
    setSocialAuthIdentity('anna');
  });
  expect(shown()).toMatchObject({ data: undefined, isLoading: true });
  expect(asked.map(({ key }) => key)).toEqual(['first', 'second', 'second']);

  await show(null);
  expect(asked[2]!.signal.aborted).toBe(true);
  expect(shown()).toMatchObject({ data: undefined, isLoading: false, error: null });
});

it.each([
  { anew: undefined, afterReturn: 'one', afterOpening: 'one' },
  { anew: 'opening', afterReturn: 'one', afterOpening: undefined },
  { anew: 'return', afterReturn: undefined, afterOpening: undefined },
] as const)('begins anew: $anew', async ({ anew, afterReturn, afterOpening }) => {
  const { asked, after, shown, focus } = await open({ anew });
  await after(() => asked[0]!.answer('one'));
  await after(() => setAppActivity('background'));
  expect(shown().data).toBe(afterReturn);
  await after(() => setAppActivity('active'));
  expect(shown().data).toBe(afterReturn);
  await after(() => asked[1]!.answer('one'));
  await focus(false);
  await focus(true);
  expect(shown().data).toBe(afterOpening);
  expect(asked).toHaveLength(3);
});

it('leaves alone what is to be read once', async () => {
  const { asked, after, shown, focus } = await open({ once: true });
  await focus(false);
  await focus(true);
  await after(() => asked[1]!.answer('one'));
  await focus(false);
  await focus(true);
  expect(asked).toHaveLength(2);
  await after(() => void shown().reload());
  expect(asked).toHaveLength(3);
});

it('shares its requests through a cache, and shows at once what that knows', async () => {
  const cache = createScopedQueryCache<string>(30_000);
  cache.seed('first', 'known');
  const ask = jest.fn(() => Promise.resolve('asked'));
  const { result } = renderHook(() =>
    useQuery('first', (_signal, isReload) => cache('first', ask, isReload), {
      known: () => cache.read('first'),
    }),
  );
  expect(result.current).toMatchObject({ data: 'known', isLoading: false });
  await act(settle);
  expect(ask).not.toHaveBeenCalled();
  await act(() => result.current.reload());
  expect(result.current.data).toBe('asked');
});
