import { act, renderHook } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { getSocialNotifications, type SocialNotification } from '@/lib/notifications/inbox';

import { useInbox } from './useInbox';

jest.mock('@/lib/notifications/inbox');

const entry = (time: string) =>
  ({ id: 'call', recipient_id: 'me', created_at: time, read_at: null }) as SocialNotification;

it('keeps what was opened as read, until the entry tells later news', async () => {
  setSocialAuthIdentity('me');
  const { result } = renderHook(() => useInbox('me'));
  const isRead = async (time: string) => {
    jest.mocked(getSocialNotifications).mockResolvedValue([entry(time)]);
    await act(() => result.current.load());
    return result.current.entries.map(({ read_at: readAt }) => readAt !== null);
  };
  expect(await isRead('12:00')).toEqual([false]);
  act(() => result.current.showRead('call'));
  expect(await isRead('12:00')).toEqual([true]);
  expect(await isRead('12:05')).toEqual([false]);
});

it('warns of a failed load until one succeeds, whose answer says nothing of a failed opening', async () => {
  setSocialAuthIdentity('me');
  const { result } = renderHook(() => useInbox('me'));
  let succeed = () => {};
  let fail = () => {};
  jest.mocked(getSocialNotifications).mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        succeed = () => resolve([]);
        fail = () => reject(new Error('offline'));
      }),
  );
  const begin = () => act(() => void result.current.load());
  begin();
  await act(async () => fail());
  begin();
  expect(result.current.error).toMatch(/^Не удалось загрузить/);
  await act(async () => succeed());
  expect(result.current.error).toBeNull();

  begin();
  act(() => result.current.fail('Группа недоступна'));
  await act(async () => succeed());
  expect(result.current.error).toBe('Группа недоступна');
});
