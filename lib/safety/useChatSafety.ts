import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';

import { getChatState, type ChatState } from './chatSafety';

export interface ChatSafety {
  /** None until it is known; the last known one after a failure. */
  state: ChatState | null;
  /** In the rider's words; empty when the last look succeeded. */
  error: string;
  loading: boolean;
  refresh: () => Promise<void>;
}

/** Whether the account may write to other riders. */
export function canUseChat(state: ChatState | null | undefined): boolean {
  return (
    !!state &&
    state.enabled &&
    state.terms_accepted &&
    state.phone_verified &&
    !state.account_deletion_pending &&
    !state.suspended
  );
}

/**
 * What the account may do, read each time the screen comes to the front. Of any account but the
 * current one nothing is known.
 */
export function useChatSafety(owner: string): ChatSafety {
  const key = useSocialAuthIdentity() === owner ? owner : null;
  const { data, error, isLoading, isRefreshing, reload } = useQuery(key, () => getChatState());
  return {
    state: data ?? null,
    error: error ? 'Не удалось проверить доступ к общению. Проверьте сеть и обновите экран.' : '',
    loading: isLoading || isRefreshing,
    refresh: reload,
  };
}
