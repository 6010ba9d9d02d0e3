/*
 * Checks the profile draft store against the device's key-value storage: the order of writes and
 * clears, the reading back of an empty profile, and the refusal of damaged drafts.
 */
import { keyValue } from '@/lib/platform/keyValue';
import { resetDevice } from '@/test/device';

import {
  clearProfileDraft,
  profileDraft,
  readProfileDraft,
  writeProfileDraft,
  type ProfileDraft,
} from './profileDraft';

beforeEach(resetDevice);

const draft = (token: string): ProfileDraft => ({
  token,
  fields: {
    name: 'Миша',
    start_number: null,
    city: null,
    region: '',
    bio: '',
    preferred_pace: '',
    experience: null,
    disciplines: ['mx'],
  },
  links: [{ id: '0', network: 'vk', value: '' }],
});

test('a save removes the draft of what it saved, and no newer one', async () => {
  // Neither write is awaited, so the clear has to queue behind both; it then finds token a:2, not
  // a:1, and removes nothing.
  void writeProfileDraft('misha', draft('a:1'));
  void writeProfileDraft('misha', draft('a:2'));
  await clearProfileDraft('misha', 'a:1');
  await expect(readProfileDraft('misha')).resolves.toEqual(draft('a:2'));
  void writeProfileDraft('misha', draft('a:3'));
  await clearProfileDraft('misha', 'a:3');
  await expect(readProfileDraft('misha')).resolves.toBeNull();
});

test('what was typed into a profile that says nothing yet can be read again', async () => {
  const { fields, links } = draft('');
  const profile = { ...fields, id: 'misha', avatar_url: null, social_links: [], motorcycles: [] };
  // toRiderForm must turn these nulls into empty texts: isDraft takes null for city, but not for
  // region, bio or preferred_pace.
  const unsaid = { region: null, bio: null, preferred_pace: null };
  await writeProfileDraft('misha', profileDraft('a:1', { ...profile, ...unsaid }, links));
  await expect(readProfileDraft('misha')).resolves.toEqual(draft('a:1'));
});

// JSON.stringify drops an undefined field, so the first two cases store a draft without that key.
test.each([
  ['no city', { fields: { ...draft('').fields, city: undefined } }],
  ['no experience', { fields: { ...draft('').fields, experience: undefined } }],
  ['an unknown discipline', { fields: { ...draft('').fields, disciplines: ['trial'] } }],
  ['an unknown network', { links: [{ id: '0', network: 'icq', value: '' }] }],
])('a draft with %s is unreadable, and stays', async (_what, changes) => {
  const stored = JSON.stringify({ ...draft('a:1'), ...changes });
  await keyValue.setItem('profile-editor-v1:misha', stored);
  await expect(readProfileDraft('misha')).rejects.toThrow('Повреждён черновик профиля');
  // clearProfileDraft reads before it removes, so the unreadable draft throws first and the stored
  // text survives.
  await expect(clearProfileDraft('misha', 'a:1')).rejects.toThrow();
  await expect(keyValue.getItem('profile-editor-v1:misha')).resolves.toBe(stored);
});
