import { setSocialAuthIdentity } from '@/lib/account/identity';
import { resetDevice } from '@/test/device';

import { openDraftStore, purgeEventDrafts } from './draftStore';
import { initialDraft } from './eventDraft';

const OWNER = 'aaaaaaaa-0000-4000-8000-000000000001';

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity(OWNER);
});

const draft = (title: string) => ({ id: 'one', draft: { ...initialDraft(), title }, sent: null });

test('the last keystroke is what stays, for each club and rider by itself', async () => {
  const plain = openDraftStore({ accountId: OWNER });
  const forClub = openDraftStore({ accountId: OWNER, clubId: 'club' });
  await Promise.all(['П', 'Пе', 'Пески'].map((title) => plain.save(draft(title))));
  await forClub.save(draft('Клубный выезд'));
  expect((await plain.read())?.draft.title).toBe('Пески');

  await purgeEventDrafts(OWNER);
  expect([await plain.read(), await forClub.read()]).toEqual([null, null]);
});

test('another account writes nothing into the draft', async () => {
  const store = openDraftStore({ accountId: OWNER });
  await store.save(draft('Пески'));
  setSocialAuthIdentity('aaaaaaaa-0000-4000-8000-000000000002');
  await store.save(draft('Чужой текст'));
  expect((await store.read())?.draft.title).toBe('Пески');
});
