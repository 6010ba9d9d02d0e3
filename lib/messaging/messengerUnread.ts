import { create } from 'zustand';

interface MessengerUnread {
  owner: string | null;
  count: number;
}

const NOTHING: MessengerUnread = { owner: null, count: 0 };

/** How many unread messages the header announces, support not counted. */
export const useMessengerUnread = create<MessengerUnread>()(() => NOTHING);

export function startMessengerUnread(accountId: string): () => void {
  useMessengerUnread.setState({ owner: accountId, count: 0 });
  return () => useMessengerUnread.setState(NOTHING);
}
