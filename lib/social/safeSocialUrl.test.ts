import { safeSocialUrl } from './safeSocialUrl';

test.each([
  ['HTTPS://Rider.Example:443', 'https://rider.example/'],
  ['https://пример.рф/гараж', 'https://xn--e1afmkfd.xn--p1ai/%D0%B3%D0%B0%D1%80%D0%B0%D0%B6'],
  ['https://172.32.0.1/', 'https://172.32.0.1/'],
])('%s becomes %s', (text, expected) => {
  expect(safeSocialUrl(text)).toBe(expected);
});

test.each([
  '',
  'rider.example',
  'http://rider.example/',
  'https://me:secret@rider.example/',
  'https://localhost/',
  'https://garage/',
  'https://127.0.0.1/',
  'https://0x7f.1/',
  'https://10.1.2.3/',
  'https://172.16.0.1/',
  'https://192.168.1.1/',
  'https://169.254.1.1/',
  'https://[2001:db8::1]/',
  'https://rider.example/a b',
  'https:\\\\rider.example\\',
  'https://rider.example/\u0007',
  `https://rider.example/${'a'.repeat(1979)}`,
])('refuses "%s"', (text) => {
  expect(safeSocialUrl(text)).toBeNull();
});
