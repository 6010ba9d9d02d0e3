import { normalizeAccountPhone, normalizePhone } from './phoneNumber';

test.each([
  ['8 (900) 123-45-67', '+79001234567'],
  ['900 123 45 67', '+79001234567'],
  ['+7.900.123.45.67', '+79001234567'],
  ['00 49 151 12345678', '+4915112345678'],
  ['+1 (212) 555-0100', '+12125550100'],
  ['+7 900 000+00 00', null],
  ['79 00', null],
  ['+0 900 000 00 00', null],
  ['+7 900 abc', null],
  ['  ', null],
  ['+', null],
])('%s is %s', (text, phone) => {
  expect(normalizePhone(text)).toBe(phone);
});

test('the number of an account has its country code, with or without the plus', () => {
  expect(normalizeAccountPhone('4512345678')).toBe('+4512345678');
  expect(normalizeAccountPhone('+4512345678')).toBe('+4512345678');
  expect(normalizeAccountPhone('')).toBeNull();
});
