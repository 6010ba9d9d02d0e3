/*
 * Drives the route editor through its labelled fields and buttons against a backend whose answers
 * the tests release by hand. A save lands in sent and stays pending until answer or lose is
 * called, so a test can unmount the form, type or retry in between. The router mock records
 * whether the editor moved on. The last test renders Photos alone, without the editor.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { useAccountState } from '@/lib/account/accountState';
import { callBackend } from '@/lib/account/callBackend';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { Profile } from '@/lib/account/profile';
import { photoUrl, pickGuidePhoto } from '@/lib/guides/api';
import { CHAT_TERMS_VERSION, type ChatState } from '@/lib/safety/chatSafety';
import { resetDevice } from '@/test/device';

import { Photos } from './kit/Photos';
import { ProgramEditor } from './ProgramEditor';

/**
 * Jest lets a hoisted mock factory use an outer variable when its name starts with mock. useRoute
 * reads the value at call time, so changing it before a render stands for another opened page.
 */
let mockPage = 'page';
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
jest.mock('expo-router', () => {
  // One router object serves all useRouter calls, so the dismissTo taken below is the same
  // function the editor calls.
  const router = { dismissTo: jest.fn() };
  return {
    Stack: { Screen: () => null },
    useRouter: () => router,
    useRoute: () => ({ key: mockPage }),
    useLocalSearchParams: () => ({ id: 'new' }),
  };
});
jest.mock('@/lib/account/callBackend');
jest.mock('@/lib/guides/photos');
jest.mock('@/components/ui/useLeaveQuestion', () => ({ useLeaveQuestion: () => {} }));
const { dismissTo } = jest.requireMock('expo-router').useRouter();

const IGOR = 'a0000000-0000-4000-8000-000000000001';
const MAY_WRITE: ChatState = {
  enabled: true,
  terms_accepted: true,
  terms_version: CHAT_TERMS_VERSION,
  phone_verified: true,
  account_deletion_pending: false,
  suspended: false,
  is_moderator: false,
};

/** What was sent to the server, and how it answers. */
let sent: { id: string; title: string; answer: () => void; lose: () => void }[] = [];

beforeAll(resetDevice);
beforeEach(() => {
  sent = [];
  dismissTo.mockClear();
  act(() => {
    setSocialAuthIdentity(IGOR);
    useAccountState.setState({ profile: { id: IGOR } as Profile });
  });
  jest.mocked(callBackend).mockImplementation((name, args, parse) => {
    // Other backend calls are answered at once with a state that permits writing. A guide_command
    // stays open instead, so its outcome is decided by the test. Results go through the caller's
    // own parse in both cases.
    if (name !== 'guide_command') return Promise.resolve(parse(MAY_WRITE));
    const id = String(args.p_id);
    return new Promise((resolve, reject) => {
      sent.push({
        id,
        title: (args.p_input as { title: string }).title,
        answer: () => resolve(parse({ id })),
        // A rejection says nothing about whether the route was stored, which is the doubt the
        // second test is about.
        lose: () => reject(new Error('network')),
      });
    });
  });
});

const field = (label: string) => screen.getByLabelText(label);
const type = (label: string, text: string) => fireEvent.changeText(field(label), text);
const press = (name: string) =>
  act(async () => void fireEvent.press(screen.getByRole('button', { name })));

/**
 * The form is missing or locked at first, so typing has to wait until the title can be edited.
 */
const open = () => waitFor(() => expect(field('Название маршрута').props.editable).toBe(true));

async function write(title: string): Promise<void> {
  await open();
  // An empty title proves that no draft from an earlier route has come back into this form.
  expect(field('Название маршрута').props.value).toBe('');
  type('Название маршрута', title);
  type('Описание маршрута', 'Подъём по лесной дороге');
  type('Что входит в цену', 'Гид и обед');
  type('Условия отмены и переноса', 'За день бесплатно');
  await press('Сохранить и опубликовать');
}

it('lets a guide who left while a route was being saved publish the next one', async () => {
  const first = render(<ProgramEditor />);
  await write('Хребет');
  first.unmount();
  await act(async () => sent[0]!.answer());
  expect(dismissTo).not.toHaveBeenCalled();

  mockPage = 'next page';
  render(<ProgramEditor />);
  await write('Озеро');
  expect(sent.map(({ title }) => title)).toEqual(['Хребет', 'Озеро']);
  // A repeated id would make the second route look like the first one being saved again.
  expect(sent[1]!.id).not.toBe(sent[0]!.id);
  await act(async () => sent[1]!.answer());
  expect(dismissTo).toHaveBeenCalledTimes(1);
});

it('takes no corrections while nobody knows whether the route has arrived', async () => {
  render(<ProgramEditor />);
  await write('Хребет');
  await act(async () => sent[0]!.lose());
  expect(field('Название маршрута').props.editable).toBe(false);
  await press('Проверить результат');
  // The check repeats the same id and title, so it asks about the same route and does not create a
  // second one.
  expect(sent[1]).toMatchObject({ id: sent[0]!.id, title: 'Хребет' });
  await act(async () => sent[1]!.answer());
  expect(dismissTo).toHaveBeenCalledTimes(1);
});

it('keeps what is typed while a photo is on its way, and waits for the photo', async () => {
  jest.mocked(photoUrl).mockResolvedValue('data:,');
  let arrive = (_path: string) => {};
  // The resolve function is carried out of the promise, which keeps the photo on its way until
  // arrive is called.
  jest.mocked(pickGuidePhoto).mockReturnValue(new Promise((resolve) => (arrive = resolve)));
  render(<ProgramEditor />);
  await open();
  await press('Добавить фото');
  await write('Хребет');
  // The press inside write sent nothing, because the editor disables saving while a photo is being
  // added.
  expect(sent).toEqual([]);
  await act(async () => arrive(`${IGOR}/1.jpg`));
  // The arriving path must join the draft as it is now, not the one from when the picker was
  // opened.
  expect(field('Название маршрута').props.value).toBe('Хребет');
  screen.getByLabelText('Удалить фото 1');
  await press('Сохранить и опубликовать');
  expect(sent).toHaveLength(1);
});

it('takes photos also for a form that sends without waiting for them', async () => {
  jest.mocked(pickGuidePhoto).mockResolvedValue(`${IGOR}/2.jpg`);
  const onChange = jest.fn();
  render(<Photos paths={[`${IGOR}/1.jpg`]} onChange={onChange} />);
  await press('Добавить фото');
  expect(onChange).toHaveBeenCalledWith([`${IGOR}/1.jpg`, `${IGOR}/2.jpg`]);
});
