import type { ContactsPage, ContactsPermission, PhoneContact } from '@/lib/platform/contacts.types';
import { onDevice } from '@/test/device';

const device = onDevice('contacts', () => ({
  contacts: [] as PhoneContact[],
  permission: { access: 'all', canAskAgain: true } as ContactsPermission,
  /** What the rider answers when asked. */
  answer: { access: 'all', canAskAgain: true } as ContactsPermission,
  /** How often the phone book has been read. */
  reads: 0,
}));

export async function getContactsPermission(): Promise<ContactsPermission> {
  return device().permission;
}

export async function requestContactsPermission(): Promise<ContactsPermission> {
  return (device().permission = device().answer);
}

export async function readContacts(offset: number, limit: number): Promise<ContactsPage> {
  const { contacts } = device();
  if (offset === 0) device().reads += 1;
  return {
    contacts: contacts.slice(offset, offset + limit),
    hasMore: contacts.length > offset + limit,
  };
}

/** Changes the phone book and what the app may see of it. */
export function setContacts(changes: Partial<ReturnType<typeof device>>): void {
  Object.assign(device(), changes);
}

export function phoneBookReads(): number {
  return device().reads;
}
