import {
  Contact,
  ContactField,
  ContactsSortOrder,
  getPermissionsAsync,
  requestPermissionsAsync,
  type ContactsPermissionResponse,
} from 'expo-contacts';

import type { ContactsPage, ContactsPermission } from './contacts.types';

export type * from './contacts.types';

function permissionOf(answer: ContactsPermissionResponse): ContactsPermission {
  // Android knows all or nothing, and says so in `granted` alone.
  const access = answer.accessPrivileges ?? 'all';
  return { access: answer.granted ? access : 'none', canAskAgain: answer.canAskAgain };
}

export async function getContactsPermission(): Promise<ContactsPermission> {
  return permissionOf(await getPermissionsAsync());
}

export async function requestContactsPermission(): Promise<ContactsPermission> {
  return permissionOf(await requestPermissionsAsync());
}

/** A part of the phone book, always in the same order. */
export async function readContacts(offset: number, limit: number): Promise<ContactsPage> {
  const found = await Contact.getAllDetails([ContactField.FULL_NAME, ContactField.PHONES], {
    offset,
    limit: limit + 1,
    sortOrder: ContactsSortOrder.GivenName,
  });
  const contacts = found.slice(0, limit).map(({ fullName, phones }) => ({
    name: fullName ?? '',
    phones: (phones ?? []).flatMap(({ number }) => number ?? []),
  }));
  return { contacts, hasMore: found.length > limit };
}
