import { directionsUrl, emailUrl, phoneNumbers, safeWebsiteUrl } from './placeLinks';

it.each<[string | null, string | null]>([
  ['mx.ru', 'https://mx.ru/'],
  [' mx-park.ru/track?id=1#map ', 'https://mx-park.ru/track?id=1#map'],
  ['HTTP://Mx.RU', 'http://mx.ru/'],
  ['http://localhost', 'http://localhost/'],
  ['мотокросс.рф', 'https://xn--j1adgabliad.xn--p1ai/'],
  ['x.ru', null],
  ['motocross', null],
  ['10.0.0.1', null],
  ['mx.ru:8080', null],
  ['mx.ru/my track', null],
  ['https://mx.ru/\u00a0', 'https://mx.ru/'],
  ['https://rider@mx.ru', null],
  ['javascript:alert(1)', null],
  ['ftp://mx.ru', null],
  ['', null],
  [null, null],
])('opens %j as %j', (text, link) => expect(safeWebsiteUrl(text)).toBe(link));

it.each<[string | null, string[]]>([
  ['+7 (905) 123-45-67 доб. 12', ['+79051234567']],
  ['8 905 123 45 67', ['+79051234567']],
  ['7 905 123 45 67', ['79051234567']],
  ['+79051234567 или +79051234568, 8 (905) 123-45-67', ['+79051234567', '+79051234568']],
  ['+7 905 123 45 67 +7 905 123 45 68', ['+79051234567', '+79051234568']],
  ['*100#; 112; 12-34-56', []],
  [null, []],
])('dials %j as %j', (text, numbers) => expect(phoneNumbers(text)).toEqual(numbers));

it.each<[string, string | null]>([
  ['info+mx@mx.ru', 'mailto:info%2Bmx%40mx.ru'],
  ['info@mx', null],
  ['info@mx.ru?bcc=all@mx.ru', null],
  ['in fo@mx.ru', null],
  ['a@b@mx.ru', null],
])('writes to %j as %j', (text, link) => expect(emailUrl(text)).toBe(link));

it('leads to a point on earth only', () => {
  expect(directionsUrl({ latitude: 55.75, longitude: 37.6 }, 'yandex')).toMatch(
    /rtext=~55\.75%2C37\.6&rtt=auto$/,
  );
  expect(directionsUrl({ latitude: 90, longitude: -180 }, 'google')).toMatch(
    /destination=90%2C-180&travelmode=driving$/,
  );
  for (const latitude of [90.0001, NaN, null as unknown as number]) {
    expect(() => directionsUrl({ latitude, longitude: 0 }, 'google')).toThrow(
      'Некорректные координаты места',
    );
  }
});
