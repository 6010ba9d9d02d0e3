import { create } from 'zustand';

interface MessengerUnread {
  owner: string | null;
  /** 100 stands for any larger number. */
  count: number;
}

export const NO_UNREAD: MessengerUnread = { owner: null, count: 0 };

/** How many unread messages the header announces, support not counted. */
export const useMessengerUnread = create<MessengerUnread>()(() => NO_UNREAD);
