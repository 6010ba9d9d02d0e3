import { act, renderHook } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { resetDevice } from '@/test/device';

import { useClubResource } from './useClubResource';

jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

it('shows nothing of a club that was refused until it may be read again', async () => {
  resetDevice();
  setSocialAuthIdentity('anna');
  const answers: { resolve(name: string): void; reject(error: Error): void }[] = [];
  const load = () =>
    new Promise<string>((resolve, reject) => {
      answers.push({ resolve, reject });
    });
  const { result } = renderHook(() => useClubResource('anna', load));
  const after = (event: () => unknown) =>
    act(async () => {
      event();
      await new Promise(setImmediate);
    });
  await after(() => {});
  await after(() => answers[0]!.resolve('Лесная команда'));
  expect(result.current.data).toBe('Лесная команда');

  const refused = { data: null, error: 'Это действие вам недоступно.' };
  await after(() => void result.current.refresh());
  await after(() => answers[1]!.reject(new Error('forbidden')));
  expect(result.current).toMatchObject(refused);
  await after(() => void result.current.refresh());
  expect(result.current).toMatchObject(refused);
  await after(() => answers[2]!.resolve('Лесная команда'));
  expect(result.current).toMatchObject({ data: 'Лесная команда', error: '' });
});

it('shows nothing of one club under another, nor to another account', async () => {
  resetDevice();
  setSocialAuthIdentity('anna');
  const forest = async () => 'Лесная команда';
  const unanswered = () => new Promise<string>(() => {});
  const { result, rerender } = renderHook(
    (load: () => Promise<string>) => useClubResource('anna', load, true),
    { initialProps: forest },
  );
  await act(async () => {});
  expect(result.current).toMatchObject({ data: 'Лесная команда', loading: false });
  const nothing = { data: null, error: '', loading: true };
  rerender(unanswered);
  expect(result.current).toMatchObject(nothing);
  rerender(forest);
  await act(async () => setSocialAuthIdentity('boris'));
  expect(result.current).toMatchObject(nothing);
});
