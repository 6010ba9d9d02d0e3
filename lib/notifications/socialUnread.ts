import { create } from 'zustand';

export interface SocialUnread {
  owner: string | null;
  count: number;
}

export const NOTHING_UNREAD: SocialUnread = { owner: null, count: 0 };

/** How many notifications the header's bell announces. */
export const useSocialUnread = create<SocialUnread>()(() => NOTHING_UNREAD);
