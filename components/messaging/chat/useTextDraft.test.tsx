import { act, renderHook, waitFor } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import * as cache from '@/lib/messaging/messagesCache';
import { saveMessengerDraft } from '@/lib/messaging/messenger';

import { useTextDraft } from './useTextDraft';

const ANNA = '5eed0000-0000-4000-8000-000000000001';
const MISHA = '5eed0000-0000-4000-8000-000000000002';
const CHAT: MessengerContext = { kind: 'direct', id: '5eed0015-0000-4000-8000-000000000001' };
const CLUB: MessengerContext = { kind: 'team', id: '5eed0011-0000-4000-8000-000000000001' };

beforeEach(() => setSocialAuthIdentity(ANNA));

test('words for somebody new go on in the conversation that has begun', async () => {
  await saveMessengerDraft(ANNA, { kind: 'direct', id: '' }, 'И ещё: во сколько?', MISHA);
  const { result, rerender } = renderHook(
    ({ rider }: { rider?: string }) => useTextDraft(ANNA, CHAT, undefined, rider),
    { initialProps: {} },
  );
  await waitFor(() => expect(result.current).toMatchObject({ loaded: true, text: '' }));
  await cache.saveCache(ANNA, `messenger-context:direct:${CHAT.id}`, { peer_id: MISHA });
  rerender({ rider: MISHA });
  await waitFor(() => expect(result.current.text).toBe('И ещё: во сколько?'));
});

test('a draft that can’t be read says so until it has been', async () => {
  jest.spyOn(cache, 'getDraft').mockRejectedValueOnce(new Error('disk I/O error'));
  const { result } = renderHook(() => useTextDraft(ANNA, CLUB, undefined, undefined));
  await waitFor(() => expect(result.current.problem).toBe('Не удалось прочитать черновик.'));
  expect(result.current.loaded).toBe(false);
  await act(async () => result.current.read());
  await waitFor(() => expect(result.current).toMatchObject({ loaded: true, problem: '' }));
});
