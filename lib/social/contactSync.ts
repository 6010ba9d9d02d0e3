import { UNAUTHORIZED } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { hasCode } from '@/lib/backend/failureText';
import { wallTime } from '@/lib/platform/clock';
import { isRecent } from '@/lib/time/isRecent';
import { serverTime } from '@/lib/time/serverTime';

import {
  readContactCache,
  removeContactCache,
  saveContactCache,
  type ContactAnswer,
  type ContactCache,
} from './contactCache';
import { matchedRiders, requestFailedOffline, uniqueRiders, type FoundRider } from './foundRider';
import {
  getContactAccess,
  indexContactPhones,
  phoneBatches,
  readPhoneContacts,
  type ContactAccess,
} from './phoneBook';

export type ContactProblem = 'rate_limited' | 'offline' | 'error';

export interface ContactsState {
  ownerId: string | null;
  /** Riders whom the phone book knows, in the order of its names. */
  contacts: FoundRider[];
  contactsStatus: 'idle' | 'loading' | 'ready' | 'no_matches' | 'empty' | ContactProblem;
  contactAccess: ContactAccess | 'unknown';
  contactsSyncing: boolean;
  /** Why the latest check didn't finish, also while riders of earlier checks show. */
  contactsSyncError: ContactProblem | null;
  contactsCheckedAt: number | null;
  /** The phone book has more numbers than are checked. */
  contactsTruncated: boolean;
}

interface ContactsStore {
  getState(): ContactsState;
  setState(changes: Partial<ContactsState>): void;
}

export const NO_CONTACTS: Omit<ContactsState, 'ownerId'> = {
  contacts: [],
  contactsStatus: 'idle',
  contactAccess: 'unknown',
  contactsSyncing: false,
  contactsSyncError: null,
  contactsCheckedAt: null,
  contactsTruncated: false,
};

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;
const PHONE_BOOK_AGE = 5 * MINUTE;
const OFFLINE_PAUSE = 5 * MINUTE;
const ANSWER_AGE = DAY;
/** Whoever doesn't want to be found any more disappears from other phones this soon. */
const MATCH_AGE = 10 * MINUTE;

const byName = new Intl.Collator('ru');
const nameInPhone = ({ contactName, name }: FoundRider) => contactName ?? name;

function isDue(answer: ContactAnswer | undefined, now: number): boolean {
  if (!answer || answer.expiresAt <= now) return true;
  return answer.riders.length > 0 && answer.expiresAt - ANSWER_AGE + MATCH_AGE <= now;
}

/** A longer wait was reckoned before anybody knew that the phone's clock runs ahead. */
function isHeldUp({ retryAt, rateFailures }: ContactCache, now: number): boolean {
  const longest = rateFailures > 0 ? DAY + MINUTE : OFFLINE_PAUSE;
  return now < retryAt && retryAt <= now + longest;
}

function emptyMemory() {
  return {
    cache: { entries: new Map(), retryAt: 0, rateFailures: 0 } as ContactCache,
    isCacheRead: false,
    /** Who has which number in the phone book. */
    phones: new Map<string, string>(),
    phonesReadAt: 0,
  };
}

/**
 * Finds the riders in the phone book. Each check works for one owner and one permission: after
 * every wait it looks whether they still hold, and otherwise leaves no trace.
 */
export function createContactSync(store: ContactsStore) {
  const getState = () => store.getState();
  const setState = (changes: Partial<ContactsState>) => store.setState(changes);
  let memory = emptyMemory();
  /** The check that may write; null while none runs. */
  let running: symbol | null = null;

  const save = () => {
    const { ownerId } = getState();
    if (ownerId) saveContactCache(ownerId, memory.cache);
  };

  const publish = () => {
    const { entries } = memory.cache;
    const found = [...memory.phones].flatMap(([phone, contactName]) =>
      (entries.get(phone)?.riders ?? []).map((rider) => ({ ...rider, contactName })),
    );
    const contacts = uniqueRiders<FoundRider>(found)
      .filter(({ id }) => id !== getState().ownerId)
      .sort((one, other) => byName.compare(nameInPhone(one), nameInPhone(other)));
    const nobody = memory.phones.size === 0 ? 'empty' : 'no_matches';
    setState({ contacts, contactsStatus: contacts.length > 0 ? 'ready' : nobody });
  };

  /** Forgets all matches, here and on the device. */
  const clearContacts = () => {
    const { ownerId } = getState();
    running = null;
    memory = emptyMemory();
    if (ownerId) removeContactCache(ownerId);
    setState(NO_CONTACTS);
  };

  const hold = (problem: ContactProblem) => {
    setState({ contactsSyncError: problem });
    if (getState().contacts.length === 0) setState({ contactsStatus: problem });
  };

  const fail = (error: unknown) => {
    const { cache } = memory;
    const now = serverTime();
    if (['phone_verification_required', UNAUTHORIZED, 'forbidden'].some((c) => hasCode(error, c))) {
      clearContacts();
      setState({ contactsSyncError: 'error' });
      return;
    }
    const isLimited = hasCode(error, 'contact_matching_rate_limited');
    if (isLimited) {
      cache.rateFailures += 1;
      const tomorrow = (Math.floor(now / DAY) + 1) * DAY;
      cache.retryAt = (cache.rateFailures > 1 ? tomorrow : now) + MINUTE;
    } else {
      cache.retryAt = now + OFFLINE_PAUSE;
    }
    save();
    publish();
    hold(isLimited ? 'rate_limited' : requestFailedOffline(error) ? 'offline' : 'error');
  };

  const check = async (ownerId: string, ask: boolean, force: boolean, run: symbol) => {
    /** Whatever comes back after the check was stopped ends it. */
    const mine = async <Value>(step: Promise<Value>): Promise<Value> => {
      const value = await step;
      if (running !== run) throw new Error('stopped');
      return value;
    };
    const { contactAccess: before } = getState();
    const access = await mine(getContactAccess(ask));
    const withdraw = (now: ContactAccess) => {
      clearContacts();
      setState({ contactAccess: now });
    };
    /** The rider may have taken the permission away meanwhile. */
    const isStillAllowed = async () => {
      const now = await mine(getContactAccess());
      if (now !== access) withdraw(now);
      return now === access;
    };
    if (access !== 'granted' && access !== 'limited') return withdraw(access);
    setState({ contactAccess: access });

    if (!memory.isCacheRead) {
      memory.cache = readContactCache(ownerId) ?? memory.cache;
      memory.isCacheRead = true;
    }
    const { cache } = memory;
    const isPhoneBookDue =
      force ||
      access === 'limited' ||
      (before !== 'unknown' && before !== access) ||
      !isRecent(memory.phonesReadAt, PHONE_BOOK_AGE);
    if (isPhoneBookDue) {
      const phoneBook = await mine(readPhoneContacts());
      if (!(await isStillAllowed())) return;
      const { phones, truncated } = indexContactPhones(phoneBook.contacts);
      memory.phones = phones;
      memory.phonesReadAt = wallTime();
      for (const phone of cache.entries.keys()) {
        if (!phones.has(phone)) cache.entries.delete(phone);
      }
      setState({ contactsTruncated: truncated || phoneBook.truncated });
    }
    publish();
    save();

    const now = serverTime();
    if (memory.phones.size > 0) {
      if (isHeldUp(cache, now)) return hold(cache.rateFailures > 0 ? 'rate_limited' : 'offline');
      const due = [...memory.phones.keys()].filter(
        (phone) => force || isDue(cache.entries.get(phone), now),
      );
      if (due.length > 0 && getState().contacts.length === 0) {
        setState({ contactsStatus: 'loading' });
      }
      for (const batch of phoneBatches(due)) {
        const riders = await mine(askServer(ownerId, memory.phones, batch));
        if (!(await isStillAllowed())) return;
        const expiresAt = serverTime() + ANSWER_AGE;
        for (const phone of batch) cache.entries.set(phone, { riders: [], expiresAt });
        for (const { phone, ...rider } of riders) cache.entries.get(phone)?.riders.push(rider);
        Object.assign(cache, { retryAt: 0, rateFailures: 0 });
        save();
        publish();
      }
    }
    setState({ contactsCheckedAt: serverTime() });
  };

  return {
    clearContacts,

    /** Ends a running check; what it has found stays. */
    pauseContacts() {
      running = null;
      const contactsStatus = getState().contacts.length > 0 ? 'ready' : 'idle';
      setState({ contactsSyncing: false, contactsStatus });
    },

    /** With `ask` the system may ask for the permission; with `force` every number is checked. */
    async syncContacts(ask = false, force = false): Promise<void> {
      const { ownerId } = getState();
      if (!ownerId || running) return;
      const run = Symbol('check');
      running = run;
      setState({ contactsSyncing: true, contactsSyncError: null });
      try {
        await check(ownerId, ask, force, run);
      } catch (error) {
        if (running === run) fail(error);
      }
      if (running !== run) return;
      running = null;
      setState({ contactsSyncing: false });
    },

    /** Changes what is known of one rider, wherever it is kept. */
    patchContact(id: string, changes: Partial<FoundRider>) {
      for (const { riders } of memory.cache.entries.values()) {
        for (const rider of riders) if (rider.id === id) Object.assign(rider, changes);
      }
      save();
    },
  };
}

function askServer(ownerId: string, phones: ReadonlyMap<string, string>, batch: string[]) {
  return callBackend(
    'match_rider_contacts_v2',
    { phone_numbers: batch },
    (rows) => matchedRiders(rows, phones, batch),
    { owner: ownerId, refusal: UNAUTHORIZED },
  );
}
