import { create } from 'zustand';

import type { SupportSummary } from './supportRecords';

interface SupportState {
  /** The account whose summary this is. */
  owner: string | null;
  summary: SupportSummary | null;
  /** Grows whenever the queue may have changed. */
  revision: number;
}

/** What the header, the inbox and the chat know of the support chat. Only its runtime writes here. */
export const useSupportState = create<SupportState>()(() => ({
  owner: null,
  summary: null,
  revision: 0,
}));
