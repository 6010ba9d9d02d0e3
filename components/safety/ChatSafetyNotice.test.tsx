/*
 * Renders the notice once for each row of a table and compares the sentence shown and the exact
 * list of button labels. A row with an object names only what differs from `FINE`; a row with null
 * stands for a state that hasn't been learnt.
 */
import { render, screen } from '@testing-library/react-native';

import type { ChatState } from '@/lib/safety/chatSafety';

import { ChatSafetyNotice } from './ChatSafetyNotice';

jest.mock('expo-router', () => ({ useRouter: () => ({ push: jest.fn() }) }));

const FINE: ChatState = {
  enabled: true,
  terms_accepted: true,
  terms_version: '2026-09-06',
  phone_verified: true,
  account_deletion_pending: false,
  suspended: false,
  is_moderator: false,
};

test.each<[string, Partial<ChatState> | null, string, RegExp | null, string[]]>([
  ['all is fine', {}, '', null, []],
  ['all was fine before the network went', {}, 'Нет сети', null, []],
  ['a moderator said so', { suspended: true }, '', /ограничена модератором/, []],
  [
    'a moderator said so, and rules are new',
    { suspended: true, terms_accepted: false },
    '',
    /ограничена модератором/,
    ['Правила общения'],
  ],
  [
    'the phone and the rules are missing',
    { phone_verified: false, terms_accepted: false },
    '',
    /подтвердить номер телефона/,
    ['Правила общения', 'Подтвердить телефон'],
  ],
  ['chats are closed', { enabled: false }, '', /временно недоступна/, []],
  ['nothing is known yet', null, '', /^Проверяем доступ/, []],
  ['nothing could be learnt', null, 'Нет сети', /^Нет сети$/, ['Проверить снова']],
])('%s', (_what, change, error, text, actions) => {
  // An empty change is truthy and gives a plain copy of `FINE`, while null passes through as null.
  render(
    <ChatSafetyNotice
      state={change && { ...FINE, ...change }}
      error={error}
      onRefresh={jest.fn()}
    />,
  );
  // Null in the text column demands that nothing at all is drawn, even in the row that has an
  // error.
  if (text) screen.getByText(text);
  else expect(screen.toJSON()).toBeNull();
  expect(screen.queryAllByRole('button').map(({ props }) => props.accessibilityLabel)).toEqual(
    actions,
  );
});
