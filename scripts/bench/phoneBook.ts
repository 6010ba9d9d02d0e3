import { indexContactPhones, readPhoneContacts } from '@/lib/social/phoneBook';
import { setContacts } from '@/test/platform/contacts';

import { measure, type Measured } from './measure';

const CONTACTS = 10_000;

/** One in five has a number, written in two ways: all of them are looked at until 2000 are found. */
export function measurePhoneBook(): Promise<Measured> {
  const contacts = Array.from({ length: CONTACTS }, (_, index) => {
    const digits = String(9_120_000_000 + index);
    const isKnown = index % 5 === 0;
    return {
      name: `Контакт ${index}`,
      phones: isKnown ? [`8 (${digits.slice(0, 3)}) ${digits.slice(3)}`, `+7${digits}`] : [],
    };
  });
  setContacts({ contacts });
  return measure(CONTACTS, async () => {
    const book = await readPhoneContacts();
    const { phones } = indexContactPhones(book.contacts);
    if (phones.size !== 2000) throw new Error(`${phones.size} numbers`);
  });
}
