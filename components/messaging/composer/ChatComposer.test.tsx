import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import type { PickedMedia } from '@/lib/platform/media';
import * as files from '@/test/platform/files';
import { setMedia } from '@/test/platform/media';
import { settle } from '@/test/recording';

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

beforeEach(async () => {
  setSocialAuthIdentity(ANNA);
  await files.writeText(FILM.uri, 'film');
});

async function open(): Promise<void> {
  render(
    <ChatComposer
      owner={ANNA}
      context={CHAT}
      text=""
      onText={() => {}}
      disabled={false}
      reply={null}
      onClearReply={() => {}}
      editing={null}
      onCancelEdit={() => {}}
      onSend={async () => {}}
    />,
  );
  await waitFor(() => expect(screen.getByLabelText('Сообщение').props.editable).toBe(true));
}

async function attachFrom(source: 'Фото и видео' | 'Камера'): Promise<void> {
  fireEvent.press(screen.getByLabelText('Прикрепить'));
  await act(async () => fireEvent.press(screen.getByLabelText(source)));
}

test('what was taken when the phone ended the app behind the camera is attached later, and once', async () => {
  setMedia({ picked: new Promise(() => {}), taken: [FILM] });
  await open();
  await attachFrom('Камера');
  screen.unmount();

  await open();
  await screen.findByText('1 влож.');
  screen.unmount();
  setMedia({ taken: [FILM, FILM] });
  await open();
  screen.getByText('1 влож.');
  fireEvent.press(screen.getByLabelText('Удалить вложения'));
  await waitFor(() => expect(screen.queryByText(/влож/)).toBeNull());
});

test('who leaves the camera without a photo finds none later', async () => {
  setMedia({ picked: [], taken: [FILM] });
  await open();
  await attachFrom('Камера');
  screen.unmount();
  await open();
  await act(settle);
  expect(screen.queryByText(/влож/)).toBeNull();
});

test('a chat that is left while a film is copied keeps no copy of it', async () => {
  let finish = () => {};
  const copied = new Promise<void>((resolve) => (finish = resolve));
  const { copyFile } = files;
  const copy = jest.spyOn(files, 'copyFile').mockImplementation(async (from, to) => {
    await copied;
    await copyFile(from, to);
  });
  setMedia({ picked: [FILM] });
  await open();
  await attachFrom('Фото и видео');
  await waitFor(() => expect(copy).toHaveBeenCalled());
  screen.unmount();
  finish();
  const [, path] = copy.mock.calls[0]!;
  await waitFor(async () => expect(await files.fileExists(path)).toBe(false));
});
