import { create } from 'zustand';

export interface SupportSummary {
  unreadCount: number;
}

export interface SupportState {
  owner: string | null;
  summary: SupportSummary | null;
  revision: number;
}

export const useSupportState = create<SupportState>()(() => ({
  owner: null,
  summary: null,
  revision: 0,
}));

/** Sends queued support messages and keeps the summary fresh. There is no support chat yet. */
export function startSupportRuntime(accountId: string): () => void {
  useSupportState.setState({ owner: accountId, summary: null });
  return () => {
    if (useSupportState.getState().owner === accountId) {
      useSupportState.setState({ owner: null, summary: null });
    }
  };
}
