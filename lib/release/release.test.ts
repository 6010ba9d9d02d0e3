/*
 * Tests the rules for versions, addresses, releases and installations as pure functions, with
 * fixed settings and a fixed time. One valid release and one matching installation serve as the
 * base, and the rows of a table change a single point in them. Thus a refusal can be put down to
 * that change.
 */
import { STORES } from '@/lib/config/settings';

import {
  availableRelease,
  compareVersions,
  isVersion,
  parseInstallation,
  parseRelease,
  validReleaseUrl,
  type AppInstallation,
  type AppRelease,
} from './release';

// Jest lifts this call above the imports, so the module under test sees these stores and hosts
// instead of the real settings.
jest.mock('@/lib/config/settings', () => ({
  STORES: {
    ruStorePage: 'https://www.rustore.ru/catalog/app/com.velq.app',
    appStore: 'https://apps.apple.com',
    appStoreId: '123',
    testFlight: 'https://testflight.apple.com',
  },
  APK_ORIGINS: ['https://velq.example', 'https://service.velq.example'],
}));

/**
 * One build above the installation below and of an equal version, so it is offered as it stands.
 */
const RUSTORE: AppRelease = {
  channel: 'rustore',
  version: '1.2.0',
  build: '12',
  url: STORES.ruStorePage,
  enabled: true,
  expires_at: null,
  revision: 1,
};
/**
 * 1.2 here against 1.2.0 in the release: the missing part counts as 0.
 */
const INSTALLED: AppInstallation = {
  platform: 'android',
  version: '1.2',
  build: '11',
  channel: 'rustore',
};

test('a version has one to three whole numbers', () => {
  // Nine digits are the most that a part may have; the ten digits in the list below are refused.
  expect(['1', '1.2', '1.2.3', '0.10.999999999'].every(isVersion)).toBe(true);
  for (const text of ['01', '1.2.3.4', '1..2', '1234567890', '1.2 ', 'v1', '', null, 1]) {
    // The text is part of the comparison, so a failure shows which one it was.
    expect([text, isVersion(text)]).toEqual([text, false]);
  }
});

// The row with 1.10 and 1.9 needs numbers: compared as text, 1.9 would be the higher one.
test.each([
  ['1.2', '1.2.0', 0],
  ['1.10', '1.9', 1],
  ['2', '1.99', 1],
  ['1.2', '1.2.1', -1],
])('%s against %s is %i', (a, b, order) => {
  expect(compareVersions(a, b)).toBe(order);
});

// Most refusals differ from a good address in one thing: a query, a capital in the host, a longer
// id, an extra path part, a port, a user name. The last row begins with the right host but goes on
// to another one.
test.each([
  ['rustore', STORES.ruStorePage, true],
  ['rustore', `${STORES.ruStorePage}?from=1`, false],
  ['rustore', 'https://WWW.rustore.ru/catalog/app/com.velq.app', false],
  ['rustore', 'https://www.rustore.ru/catalog/app/com.other.app', false],
  ['appstore', 'https://apps.apple.com/app/id123', true],
  ['appstore', 'https://apps.apple.com/ru/app/velq/id123', true],
  ['appstore', 'https://apps.apple.com/ru/app/velq/id1234', false],
  ['appstore', 'https://apps.apple.com/ru/app/velq/more/id123', false],
  ['appstore', 'https://apps.apple.com/app/id123#reviews', false],
  ['testflight', 'https://testflight.apple.com/join/aB3dE6gH', true],
  ['testflight', 'https://testflight.apple.com/join/short', false],
  ['apk', 'https://velq.example/app.apk?v=2', true],
  ['apk', 'https://velq.example/', false],
  ['apk', 'https://velq.example:8443/app.apk', false],
  ['apk', 'http://velq.example/app.apk', false],
  ['apk', 'https://rider@velq.example/app.apk', false],
  ['apk', 'https://velq.example.evil.example/app.apk', false],
] as const)('%s may lead to %s: %s', (channel, url, valid) => {
  expect(validReleaseUrl(channel, url)).toBe(valid);
});

test.each([
  ['a damaged address', { url: 'https://elsewhere.example/app' }],
  ['a channel that nobody knows', { channel: 'web' }],
  ['a build in parts', { build: '1.2' }],
  ['no build', { build: '0' }],
  ['an end that is no time', { expires_at: '2026-13-45T00:00:00Z' }],
  [
    'a test version without an end',
    { channel: 'testflight', url: 'https://testflight.apple.com/join/aB3dE6gH' },
  ],
])('refuses a release with %s, whatever its revision', (_, change) => {
  // The revision is wrong as well. That the first message appears shows that the other fields are
  // judged before it.
  const row = { ...RUSTORE, revision: 0, ...change };
  expect(() => parseRelease(row)).toThrow('Некорректные сведения о выпуске');
});

test('takes a release without what else stands in its row', () => {
  // The unknown field is dropped in silence and doesn't cause a refusal.
  expect(parseRelease({ ...RUSTORE, note: 'x' })).toEqual(RUSTORE);
  expect(() => parseRelease({ ...RUSTORE, revision: 0 })).toThrow('Некорректная ревизия выпуска');
});

// Build 11 of version 1.2 is installed. A higher build is needed, and a version that isn't lower:
// version 2 with build 11 fails on the first, version 1.1 with build 12 on the second.
test.each([
  ['a higher build', {}, true],
  ['the same build under a higher version', { version: '2', build: '11' }, false],
  ['a higher build of a lower version', { version: '1.1' }, false],
  ['another channel', { channel: 'apk' as const }, false],
  ['a release that was withdrawn', { enabled: false }, false],
  ['a release that ends now', { expires_at: '2026-05-02T10:00:00+03:00' }, false],
  ['a release that ends later', { expires_at: '2026-05-02T10:00:00.001+03:00' }, true],
])('%s: offered %s', (_, change, offered) => {
  // Months count from 0, so this is 2 May, 07:00 UTC, the same moment as 10:00+03:00. An end at
  // that moment is over, and one a millisecond later isn't.
  const now = Date.UTC(2026, 4, 2, 7);
  expect(availableRelease({ ...RUSTORE, ...change }, INSTALLED, now)).toBe(offered);
});

describe('an installation', () => {
  // The installer is typed as unknown so that the rows can also put null and undefined there.
  const info = {
    platform: 'android',
    applicationId: 'com.velq.app',
    version: '1.2',
    build: '11',
    debug: false,
    installer: 'ru.vk.store' as unknown,
  };

  // Null and undefined differ: null counts as an opened APK, while undefined leaves the channel
  // open.
  test.each([
    ['ru.vk.store', 'rustore'],
    [null, 'apk'],
    ['com.google.android.packageinstaller', 'apk'],
    ['com.other.store', null],
    [undefined, null],
  ])('by %s comes from %s', (installer, channel) => {
    expect(parseInstallation({ ...info, installer })).toEqual({ ...INSTALLED, channel });
  });

  test('of a developer or of another app is none', () => {
    // Each change alone is enough to give null, the last one because a version has at most three
    // parts.
    for (const change of [{ debug: true }, { applicationId: 'x' }, { version: '1.2.3.4' }]) {
      expect(parseInstallation({ ...info, ...change })).toBeNull();
    }
    expect(parseInstallation(null)).toBeNull();
  });
});
