/*
 * Holds the defaults that app and backend each keep for themselves against one another, so a
 * change on one side alone fails here, and checks how a list of phone numbers is read from the
 * environment.
 */
import * as app from '@/lib/config/settings';

import { createTokens, publicKey } from './auth/tokens';
import { E164 } from './phone/checks';
import { DEMO_PHONE, DEVELOPMENT_SECRET, numbersSetting, SUPPORT_EMAIL } from './settings';

test('an app without settings fits a backend without settings', async () => {
  expect({
    key: await publicKey(createTokens(DEVELOPMENT_SECRET)),
    demo: DEMO_PHONE,
    email: SUPPORT_EMAIL,
  }).toEqual({
    key: app.SUPABASE_ANON_KEY,
    demo: app.DEMO_PHONE,
    email: app.PUBLIC_DOCUMENTS.email,
  });
});

test('numbers count as people write them, and one that nobody can call ends the start', () => {
  jest.spyOn(process, 'exit').mockImplementation(() => {
    throw new Error('ended');
  });
  const told = jest.spyOn(console, 'error').mockImplementation(() => {});
  const read = (text: string) => {
    process.env.CALL_NUMBERS = text;
    return numbersSetting('CALL_NUMBERS', E164);
  };
  const numbers = ['+78005550101', '+78005550102'];
  expect(read('+78005550101, +78005550102')).toEqual(numbers);
  expect(read('+7 (800) 555-01-01,\n+7 800 555 01 02,')).toEqual(numbers);

  // Without a comma the second text becomes one entry once its space is gone, too long for a
  // number.
  for (const text of ['+78005550101, 8 800 555-01-02', '+78005550101 +78005550102']) {
    expect(() => read(text)).toThrow('ended');
  }
  expect(told).toHaveBeenCalledWith(expect.stringContaining('CALL_NUMBERS can\'t hold "8800'));
});
