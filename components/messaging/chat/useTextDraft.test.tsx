/*
 * Checks how a draft survives a chat that gets its id late, a storage that fails, and a read that
 * ends after sending. The hook runs against the real draft functions, with single calls of the
 * cache made to fail or wait. Since the mocks apply to one call each, later calls reach the real
 * cache again, which the retries rely on.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import * as cache from '@/lib/messaging/messagesCache';
import { loadMessengerDraft, saveMessengerDraft } from '@/lib/messaging/messenger';

import { useTextDraft } from './useTextDraft';

const ANNA = '5eed0000-0000-4000-8000-000000000001';
const MISHA = '5eed0000-0000-4000-8000-000000000002';
const CHAT: MessengerContext = { kind: 'direct', id: '5eed0015-0000-4000-8000-000000000001' };
const CLUB: MessengerContext = { kind: 'team', id: '5eed0011-0000-4000-8000-000000000001' };

// The identity is the same rider that the tests hand to the hook as `owner`.
beforeEach(() => setSocialAuthIdentity(ANNA));

test('words for somebody new go on in the conversation that has begun', async () => {
  // The empty id stands for a chat that does not exist yet; the draft is filed under the rider it
  // is meant for.
  await saveMessengerDraft(ANNA, { kind: 'direct', id: '' }, 'И ещё: во сколько?', MISHA);
  const { result, rerender } = renderHook(
    ({ rider }: { rider?: string }) => useTextDraft(ANNA, CHAT, undefined, rider),
    { initialProps: {} },
  );
  await waitFor(() => expect(result.current).toMatchObject({ loaded: true, text: '' }));
  // The hook passes no `peer`, so the link from this chat to MISHA has to come from the cache. It
  // must be stored before the rerender, because the change of `rider` is what starts the second
  // read. That read may replace the text, as the first found an empty string and nothing has been
  // typed.
  await cache.saveCache(ANNA, `messenger-context:direct:${CHAT.id}`, { peer_id: MISHA });
  rerender({ rider: MISHA });
  await waitFor(() => expect(result.current.text).toBe('И ещё: во сколько?'));
});

test('a draft that can’t be read says so until it has been', async () => {
  jest.spyOn(cache, 'getDraft').mockRejectedValueOnce(new Error('disk I/O error'));
  const { result } = renderHook(() => useTextDraft(ANNA, CLUB, undefined, undefined));
  await waitFor(() => expect(result.current.problem).toBe('Не удалось прочитать черновик.'));
  // A failed read leaves the text at null, which is what `loaded` reports; an empty draft would
  // count as loaded. As nothing was written, `retry` reads again.
  expect(result.current.loaded).toBe(false);
  await act(async () => result.current.retry());
  await waitFor(() => expect(result.current).toMatchObject({ loaded: true, problem: '' }));
});

test('words that the device refuses are stored at the next attempt', async () => {
  const { result } = renderHook(() => useTextDraft(ANNA, CLUB, undefined, undefined));
  await waitFor(() => expect(result.current.loaded).toBe(true));
  // Set after loading, so that the refusal meets the write below. The typed words stay in the
  // hook, and `retry` therefore saves them again instead of reading.
  jest.spyOn(cache, 'saveDraft').mockRejectedValueOnce(new Error('disk full'));
  await act(async () => result.current.write('Буду в семь'));
  expect(result.current.problem).toMatch(/^Черновик не сохранён/);
  await act(async () => result.current.retry());
  await waitFor(() => expect(result.current).toMatchObject({ text: 'Буду в семь', problem: '' }));
  // Looks past the hook's state to prove that the words reached the storage.
  expect(await loadMessengerDraft(ANNA, CLUB)).toBe('Буду в семь');
});

test('words that have been sent don’t come back with a late look at the draft', async () => {
  await saveMessengerDraft(ANNA, CHAT, 'Выезжаю');
  const { result, rerender } = renderHook(
    ({ rider }: { rider?: string }) => useTextDraft(ANNA, CHAT, undefined, rider),
    { initialProps: {} },
  );
  await waitFor(() => expect(result.current.text).toBe('Выезжаю'));
  // Replaced at once by the promise's own `resolve`, which lets the test choose when the read
  // ends.
  let answer = (_draft: string) => {};
  jest.spyOn(cache, 'getDraft').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  // Starts the second read, which now hangs. Releasing the sent words leaves '' as what was
  // written, and when the old draft arrives that '' wins, since the hook tests for null and not
  // for emptiness.
  rerender({ rider: MISHA });
  await act(async () => result.current.release('Выезжаю'));
  await act(async () => answer('Выезжаю'));
  expect(result.current.text).toBe('');
});
