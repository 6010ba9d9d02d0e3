/*
 * Tests the list of riders found through the phone book by what it puts on the screen. The router,
 * the focus and the backend are mocked, and helpers stand in for the contacts and the links of the
 * phone. Before each test a verified account is set up with one contact and one rider who matches
 * it, and the tests then change the permission or the account before they render. The last test
 * renders a single row by itself.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { useAccountState } from '@/lib/account/accountState';
import { callBackend } from '@/lib/account/callBackend';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { resetDevice } from '@/test/device';
import { setContacts } from '@/test/platform/contacts';
import { openedUrls } from '@/test/platform/links';

import { RiderContacts } from './RiderContacts';
import { RiderIdentity } from './RiderIdentity';

/**
 * Jest lifts its mocks above the imports and lets a factory refer to outer variables whose names
 * begin with mock. The variable is read only when useRouter is called, by which time it is set.
 */
const mockPush = jest.fn();
jest.mock('expo-router', () => ({ useRouter: () => ({ push: mockPush }) }));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
jest.mock('@/lib/account/callBackend');

const ALLOWED = { access: 'all', canAskAgain: true } as const;
const REFUSED = { access: 'none', canAskAgain: true } as const;

/**
 * The empty async act lets the promises started by the first effects settle, so the tests query
 * the screen after that work.
 */
const open = async () => {
  render(<RiderContacts renderActions={() => null} />);
  await act(async () => {});
};
/**
 * The async act also waits for the work that a press sets off, such as the permission prompt and
 * the sync after it.
 */
const press = (name: string) =>
  act(async () => void fireEvent.press(screen.getByRole('button', { name })));

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity('anna');
  useAccountState.setState({ userId: 'anna', phoneVerified: true });
  setContacts({ contacts: [{ name: 'Вера с дачи', phones: ['8 912 000-00-01'] }] });
  // The answer goes through the caller's own parser, so its shape has to be one the parser takes.
  // The matched phone is the contact's number in international form: 8 912 000-00-01 becomes
  // +79120000001, which ties the rider to the contact.
  jest.mocked(callBackend).mockImplementation(async (_name, _args, parse) =>
    parse([
      {
        id: 'vera',
        name: 'Вера',
        level: 'novice',
        is_following: false,
        city: null,
        avatar_url: null,
        matched_phone: '+79120000001',
      },
    ]),
  );
});

it('asks before it looks at the phone book, and finds riders by both of their names', async () => {
  // The permission is refused at first, and the prompt will be answered with consent. Until the
  // press the backend must not have been called.
  setContacts({ permission: REFUSED, answer: ALLOWED });
  await open();
  screen.getByText('Разрешите доступ, чтобы найти знакомых в VELQ.');
  expect(callBackend).not.toHaveBeenCalled();

  await press('Проверить контакты');
  screen.getByText(/^Найдено знакомых: 1 · проверено в \d\d:\d\d:\d\d$/);
  const search = screen.getByLabelText('Поиск знакомых по имени');
  // Only the contact's name holds this word, as the profile says just Вера. The capitals check
  // that case does not matter.
  fireEvent.changeText(search, 'ДАЧИ');
  screen.getByText('В контактах: Вера с дачи');
  await press('Открыть профиль: Вера');
  expect(mockPush).toHaveBeenCalledWith({ pathname: '/rider/[id]', params: { id: 'vera' } });
  fireEvent.changeText(search, 'Борис');
  screen.getByText('По этому имени никого не нашли.');
});

it('leads to the settings when the phone asks no more', async () => {
  setContacts({ permission: { access: 'none', canAskAgain: false } });
  await open();
  screen.getByText('Доступ к контактам выключен. Разрешите его в настройках телефона.');
  await press('Открыть настройки');
  expect(openedUrls()).toHaveLength(1);
});

it('is nothing without a confirmed number', async () => {
  useAccountState.setState({ phoneVerified: false });
  await open();
  expect(screen.toJSON()).toBeNull();
});

// Disciplines and motorcycles are null and the city is left out, so the row has to fall back to
// its text for an unknown place.
it('shows also a rider of whom only the name is known', () => {
  render(
    <RiderIdentity
      rider={{ name: 'Вера', disciplines: null, motorcycles: null }}
      onOpen={jest.fn()}
    />,
  );
  screen.getByText('Место не указано');
});
