/*
 * Keeps the riders that the current account has found by name, together with the state and actions
 * of the contact sync, which works on the same store. The account state decides the owner: a
 * change of owner first empties everything, and without an owner neither searches nor follows
 * begin. Requests run on while the state changes, so each remembers a token from its start and
 * drops its result if the token has been replaced since.
 */
import { create } from 'zustand';

import { UNAUTHORIZED } from '@/lib/account/accountGuard';
import { useAccountState } from '@/lib/account/accountState';
import { callBackend } from '@/lib/account/callBackend';

import { changeConnection, getConnection } from './connections';
import { createContactSync, NO_CONTACTS, type ContactsState } from './contactSync';
import { parseRiders, requestFailedOffline, uniqueRiders, type FoundRider } from './foundRider';

export const RIDERS_PAGE_SIZE = 30;

const MAX_SEARCH_LENGTH = 80;
/**
 * Paging ends before an offset above this would be asked for: after the full page at 9990 the next
 * would be 10020, so `hasMore` turns false.
 */
const LAST_OFFSET = 10_000;

interface RidersState extends ContactsState {
  /** The latest search by name, and whom it has found. */
  query: string;
  riders: FoundRider[];
  directoryStatus: 'idle' | 'loading' | 'ready' | 'offline' | 'error';
  hasMore: boolean;
  pageOffset: number;
  /** Riders whom the account is just beginning or ceasing to follow. */
  followPending: string[];
}

type ContactActions = Pick<
  ReturnType<typeof createContactSync>,
  'syncContacts' | 'pauseContacts' | 'clearContacts'
>;

interface RidersActions extends ContactActions {
  /** Another owner begins with nothing, and the former one leaves nothing on the device. */
  setOwner(ownerId: string | null): void;
  reset(): void;
  search(text: string, nextPage?: boolean): Promise<void>;
  setFollowing(riderId: string, isFollowing: boolean): void;
  toggleFollow(rider: FoundRider): Promise<void>;
}

const INITIAL: RidersState = {
  ownerId: null,
  query: '',
  riders: [],
  directoryStatus: 'idle',
  hasMore: false,
  pageOffset: 0,
  followPending: [],
  ...NO_CONTACTS,
};

/** The riders whom one account has found, by name or in the phone book. */
export const useRidersStore = create<RidersState & RidersActions>()((set, get, store) => {
  const { patchContact, ...contactActions } = createContactSync(store);
  /** What a reset or a newer search has overtaken is dropped. */
  let latestSearch = {};
  let life = {};

  return {
    ...INITIAL,
    ...contactActions,

    setOwner(ownerId) {
      // The account state may change in other ways; the same owner keeps what was found.
      if (ownerId === get().ownerId) return;
      get().reset();
      // Has to follow the reset, which sets the owner to null.
      set({ ownerId });
    },

    reset() {
      latestSearch = {};
      life = {};
      get().clearContacts();
      set(INITIAL);
    },

    async search(text, nextPage = false) {
      const { ownerId, directoryStatus, hasMore, query, pageOffset } = get();
      // A further page waits its turn, but a new search may begin while another is loading and
      // overtakes it.
      if (!ownerId || (nextPage && (directoryStatus === 'loading' || !hasMore))) return;
      const typed = text.trim().slice(0, MAX_SEARCH_LENGTH);
      // A further page for another text is a new search and begins at 0.
      const offset = nextPage && typed === query ? pageOffset : 0;
      const search = {};
      latestSearch = search;
      set({ query: typed, directoryStatus: 'loading' });
      if (offset === 0) set({ riders: [], hasMore: false });
      try {
        const page = await callBackend(
          'find_riders',
          { query_text: typed, page_offset: offset, page_size: RIDERS_PAGE_SIZE },
          parseRiders,
          { owner: ownerId, refusal: UNAUTHORIZED },
        );
        if (latestSearch !== search) return;
        // Counts the riders received, before doubles are removed, so that the next offset matches
        // the backend's list.
        const next = offset + page.length;
        set({
          riders: uniqueRiders([...get().riders, ...page]),
          directoryStatus: 'ready',
          hasMore: page.length === RIDERS_PAGE_SIZE && next <= LAST_OFFSET,
          pageOffset: next,
        });
      } catch (error) {
        if (latestSearch !== search) return;
        // The rows, `hasMore` and `pageOffset` stay, so a further page that failed can be asked
        // for again.
        set({ directoryStatus: requestFailedOffline(error) ? 'offline' : 'error' });
      }
    },

    setFollowing(riderId, isFollowing) {
      const changes = { is_following: isFollowing };
      const patch = (riders: FoundRider[]) =>
        riders.map((rider) => (rider.id === riderId ? { ...rider, ...changes } : rider));
      // The contact sync is told as well as both lists, since a rider may be found by name and in
      // the phone book at once.
      patchContact(riderId, changes);
      set(({ riders, contacts }) => ({ riders: patch(riders), contacts: patch(contacts) }));
    },

    async toggleFollow({ id }) {
      const { ownerId, followPending } = get();
      if (!ownerId || id === ownerId || followPending.includes(id)) return;
      const started = life;
      set({ followPending: [...followPending, id] });
      try {
        // Asks for the connection as it is now, since the row on the screen may be out of date. A
        // failure goes on to the caller.
        const { following } = await getConnection(id);
        if (life !== started) return;
        const state = await changeConnection(id, following ? 'unfollow' : 'follow');
        if (life === started) get().setFollowing(id, state.following);
      } finally {
        // After a reset `followPending` belongs to another life, and a late end must not touch it.
        if (life === started) {
          set({ followPending: get().followPending.filter((pending) => pending !== id) });
        }
      }
    },
  };
});

/** Only who has confirmed a number may look for others by theirs. */
function followAccount(): void {
  const { userId, phoneVerified } = useAccountState.getState();
  useRidersStore.getState().setOwner(phoneVerified ? userId : null);
}

useAccountState.subscribe(followAccount);
// The subscription reports changes only, so the account that is already there is taken over here.
followAccount();
