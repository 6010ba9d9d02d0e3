import { parseUrl } from '@/lib/platform/url';
import { parseUrl as parseUrlInBrowser } from '@/lib/platform/url.web';

describe.each([
  ['on the phone', parseUrl],
  ['in the browser', parseUrlInBrowser],
])('%s', (_where, parse) => {
  it.each([
    ['https://пример.рф', 'https://xn--e1afmkfd.xn--p1ai/'],
    [
      'HTTPS://Example.COM:443/Путь?q=ё#я',
      'https://example.com/%D0%9F%D1%83%D1%82%D1%8C?q=%D1%91#%D1%8F',
    ],
    ['https://user:secret@example.com:8443/a/../b', 'https://user:secret@example.com:8443/b'],
    ['velqapp://events/5', 'velqapp://events/5'],
    ['https://[::1]/', 'https://[::1]/'],
  ])('brings %s into its normal form', (text, href) => {
    expect(parse(text)?.href).toBe(href);
  });

  it.each(['', 'example.com', 'https://', 'https://a b.ru', 'https://example.com:99999/'])(
    'finds no URL in "%s"',
    (text) => expect(parse(text)).toBeNull(),
  );

  it('resolves a relative address against its base', () => {
    expect(parse('../b', 'https://example.com/x/a')?.href).toBe('https://example.com/b');
    expect(parse('/b', 'nonsense')).toBeNull();
  });
});

it('names the parts as the URL class does', () => {
  const text = 'https://rider:pw@пример.рф:8443/race/5?lap=2#finish';
  const parts = parseUrl(text);
  const {
    href,
    origin,
    protocol,
    username,
    password,
    host,
    hostname,
    port,
    pathname,
    search,
    hash,
  } = new URL(text);
  expect(parts).toEqual({
    href,
    origin,
    protocol,
    username,
    password,
    host,
    hostname,
    port,
    pathname,
    search,
    hash,
  });
});
