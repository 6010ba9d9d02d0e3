export interface PhoneContact {
  name: string;
  /** As they are written in the phone book. */
  phones: string[];
}

export interface ContactsPermission {
  /** "limited": the rider has chosen some contacts that the app may see. */
  access: 'all' | 'limited' | 'none';
  canAskAgain: boolean;
}

export interface ContactsPage {
  contacts: PhoneContact[];
  hasMore: boolean;
}
