import { create } from 'zustand';

export interface SocialUnread {
  owner: string | null;
  count: number;
}

const NOTHING: SocialUnread = { owner: null, count: 0 };

/** How many notifications the header's bell announces. */
export const useSocialUnread = create<SocialUnread>()(() => NOTHING);

export function startSocialUnread(accountId: string): () => void {
  useSocialUnread.setState({ owner: accountId, count: 0 });
  return () => useSocialUnread.setState(NOTHING);
}
