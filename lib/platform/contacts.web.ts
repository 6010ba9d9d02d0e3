import { showAlert } from './alerts';
import type { ContactsPage, ContactsPermission, PhoneContact } from './contacts.types';
import { keyValue } from './keyValue';

export type * from './contacts.types';

/*
 * Browsers have no phone book. An invented one stands in, so that one can try what riders see: some
 * of its people ride in the trial data of the local backend, the others nowhere.
 */

const PHONE_BOOK: PhoneContact[] = [
  { name: 'Автосервис на Софийской', phones: ['8 812 000-10-20'] },
  { name: 'Дима механик', phones: ['8 (999) 000-00-05'] },
  { name: 'Игорь Сосново лес', phones: ['+7 999 000 00 03', '8 999 000-90-03'] },
  { name: 'Мама', phones: ['+7 (999) 000-90-01'] },
  { name: 'Марина эндуро', phones: ['+7 (999) 000-00-02'] },
  { name: 'Оля Выборг', phones: ['79990000006'] },
  { name: 'Работа', phones: ['доб. 114'] },
  { name: 'Тимур тренер', phones: ['999 000 00 07'] },
];

const ALLOWED = 'trial-phone-book-v1';

/** A refusal isn't remembered: a browser has no settings where one could take it back. */
export async function getContactsPermission(): Promise<ContactsPermission> {
  const isAllowed = (await keyValue.getItem(ALLOWED)) !== null;
  return { access: isAllowed ? 'all' : 'none', canAskAgain: true };
}

export async function requestContactsPermission(): Promise<ContactsPermission> {
  const { access } = await getContactsPermission();
  if (access === 'none' && (await isAllowedNow())) await keyValue.setItem(ALLOWED, 'yes');
  return getContactsPermission();
}

function isAllowedNow(): Promise<boolean> {
  return new Promise((resolve) => {
    showAlert(
      'Разрешить VELQ доступ к контактам?',
      'В браузере нет телефонной книги: вместо неё — пробная, с придуманными людьми.',
      [
        { text: 'Не разрешать', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Разрешить', onPress: () => resolve(true) },
      ],
      { onDismiss: () => resolve(false) },
    );
  });
}

/** A part of the phone book, always in the same order. */
export async function readContacts(offset: number, limit: number): Promise<ContactsPage> {
  return {
    contacts: PHONE_BOOK.slice(offset, offset + limit),
    hasMore: PHONE_BOOK.length > offset + limit,
  };
}
