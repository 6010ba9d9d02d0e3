/*
 * Runs the real composer and message editor over test versions of the device's files and media.
 * `open` builds a new editor for the same owner and chat, so unmounting and opening again stands
 * for a restart, where only what was stored survives. The tests cover photos recovered after the
 * camera, quick sending, a correction under way, and cleanup when the chat is left.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { createConversation } from '@/lib/messaging/conversation';
import { createMessageEditor, type MessageEditor } from '@/lib/messaging/messageEditor';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import * as messenger from '@/lib/messaging/messenger';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import type { PickedMedia } from '@/lib/platform/media';
import * as files from '@/test/platform/files';
import { setMedia } from '@/test/platform/media';
import { settle } from '@/test/recording';
import { silenceServer } from '@/test/silentServer';

import { ChatComposer } from './ChatComposer';

const ANNA = '5eed0000-0000-4000-8000-000000000001';
const CHAT: MessengerContext = { kind: 'direct', id: '5eed0015-0000-4000-8000-000000000001' };
const FILM: PickedMedia = {
  uri: 'file:///picked/ford.mp4',
  kind: 'video',
  mime: 'video/mp4',
  width: 1920,
  durationMs: 9000,
};

const MESSAGE: MessengerMessage = {
  id: '5eed0016-0000-4000-8000-000000000001',
  seq: 1,
  context: CHAT,
  author: { id: ANNA, name: 'Анна', avatar_url: null },
  payload: { v: 2, kind: 'text', text: 'Снег' },
  attachments: [],
  reactions: [],
  reply: null,
  created_at: '2026-09-10T07:00:00Z',
  deleted_at: null,
};

// The composer is rendered without a navigator, so focus has to be supplied here.
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

beforeEach(async () => {
  setSocialAuthIdentity(ANNA);
  // The picked film must exist as a file, or there would be nothing to copy.
  await files.writeText(FILM.uri, 'film');
});

/**
 * A function and not a constant: each call finds the field again and so reads the props of the
 * latest render.
 */
const field = () => screen.getByLabelText('Сообщение').props;

async function open(): Promise<MessageEditor> {
  const editor = createMessageEditor(ANNA, CHAT);
  editor.start();
  const send = async () => {
    await editor.send(createConversation(ANNA, CHAT), null);
  };
  render(<ChatComposer owner={ANNA} editor={editor} disabled={false} onSend={send} />);
  // The field stays locked until the stored draft has been read, so typing or attaching must wait
  // for this.
  await waitFor(() => expect(field().editable).toBe(true));
  return editor;
}

async function attachFrom(source: 'Фото и видео' | 'Камера'): Promise<void> {
  fireEvent.press(screen.getByLabelText('Прикрепить'));
  // The source opens only after the sheet has gone, and the async `act` lets that follow-up work
  // run.
  await act(async () => fireEvent.press(screen.getByLabelText(source)));
}

test('what was taken when the phone ended the app behind the camera is attached later, and once', async () => {
  // A promise that never settles plays the camera that gave no answer before the app ended.
  // `taken` is what the system still holds for the next start.
  setMedia({ picked: new Promise(() => {}), taken: [FILM] });
  await open();
  await attachFrom('Камера');
  screen.unmount();

  await open();
  await screen.findByText('1 влож.');
  screen.unmount();
  // Now the system offers the same film twice. The draft already has it and no longer expects a
  // photo, so the count must stay at 1 and not become 3.
  setMedia({ taken: [FILM, FILM] });
  await open();
  screen.getByText('1 влож.');
  fireEvent.press(screen.getByLabelText('Удалить вложения'));
  await waitFor(() => expect(screen.queryByText(/влож/)).toBeNull());
});

test('who leaves the camera without a photo finds none later', async () => {
  // An empty `picked` is an answer: the rider came back with nothing. The film in `taken` must
  // then be ignored on the next start.
  setMedia({ picked: [], taken: [FILM] });
  await open();
  await attachFrom('Камера');
  screen.unmount();
  await open();
  // Without this pause the check for absence would pass before a late attachment had a chance to
  // appear.
  await act(settle);
  expect(screen.queryByText(/влож/)).toBeNull();
});

test('two messages written at speed both go', async () => {
  const sent = jest.spyOn(messenger, 'sendMessenger');
  await open();
  const write = (text: string) => fireEvent.changeText(screen.getByLabelText('Сообщение'), text);
  // The two taps carry times 300 ms apart, 1000 and 1300, so that they count as separate presses.
  const tapSend = (timestamp: number) =>
    fireEvent.press(screen.getByLabelText('Отправить'), {
      nativeEvent: { pageX: 300, pageY: 700, timestamp },
    });
  write('Еду');
  tapSend(1000);
  write('Уже');
  tapSend(1300);
  await act(settle);
  // Both texts must arrive whole and in the order of writing, the second not lost while the first
  // is on its way.
  expect(sent.mock.calls.map(([, , { text }]) => text)).toEqual(['Еду', 'Уже']);
  expect(field().value).toBe('');
});

test('a correction can’t be typed into while it is on its way', async () => {
  // Keeps the correction waiting for the server, so that the locked field can be observed.
  const breakConnections = silenceServer();
  const editor = await open();
  act(() => editor.beginEdit(MESSAGE));
  fireEvent.changeText(screen.getByLabelText('Сообщение'), 'Лёд');
  fireEvent.press(screen.getByLabelText('Сохранить изменение'));
  // The corrected text stays visible while it is locked. Cancelling then returns to the new
  // message, which is empty and can be typed into.
  expect(field()).toMatchObject({ editable: false, value: 'Лёд' });
  fireEvent.press(screen.getByLabelText('Отменить цитату или изменение'));
  expect(field()).toMatchObject({ editable: true, value: '' });
  // Ends the waiting request inside the test, so that it can't reach into the next one.
  await act(breakConnections);
});

test('a chat that is left while a film is copied keeps no copy of it', async () => {
  let finish = () => {};
  const copied = new Promise<void>((resolve) => (finish = resolve));
  // The real function is taken before the spy replaces it. Calling `files.copyFile` inside the
  // mock would call the mock again.
  const { copyFile } = files;
  const copy = jest.spyOn(files, 'copyFile').mockImplementation(async (from, to) => {
    await copied;
    await copyFile(from, to);
  });
  setMedia({ picked: [FILM] });
  await open();
  await attachFrom('Фото и видео');
  // The copy must have begun before the chat is left, otherwise the test would not reach the case
  // it is about.
  await waitFor(() => expect(copy).toHaveBeenCalled());
  screen.unmount();
  finish();
  // The second argument of the copy is its target, the very file that must be gone in the end.
  const [, path] = copy.mock.calls[0]!;
  await waitFor(async () => expect(await files.fileExists(path)).toBe(false));
});
