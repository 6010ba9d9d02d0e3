/*
 * Judges what the backend and the phone report about versions, and decides whether a release is an
 * update for this copy. Raw rows go through parseRelease and raw phone data through
 * parseInstallation; both check the fields and build a new object. availableRelease then compares
 * the two results at a given time. The functions keep no state and take the time as an argument,
 * so the same input gives the same answer.
 */
import { isRecord, type Fields } from '@/lib/backend/record';
import { APK_ORIGINS, STORES } from '@/lib/config/settings';
import { parseUrl } from '@/lib/platform/url';

/**
 * The type below is derived from this list, so a new channel goes in here; the labels then fail to
 * compile until they name it too.
 */
export const CHANNELS = ['appstore', 'rustore', 'testflight', 'apk'] as const;
/** Where a copy of the app comes from, and where its next version will. */
export type ReleaseChannel = (typeof CHANNELS)[number];

export const CHANNEL_LABELS: Readonly<Record<ReleaseChannel, string>> = {
  appstore: 'App Store',
  rustore: 'RuStore',
  testflight: 'TestFlight',
  apk: 'APK с сайта VELQ',
};

export interface AppInstallation {
  platform: 'ios' | 'android';
  version: string;
  build: string;
  /** Null when the phone can't tell: then the rider chooses. */
  channel: ReleaseChannel | null;
}

/** The newest version that a channel has. */
export interface AppRelease {
  channel: ReleaseChannel;
  version: string;
  /**
   * Text and not a number, since an iOS build may have several parts, such as 1.2.3.
   * compareVersions handles both forms.
   */
  build: string;
  /** Installs it. */
  url: string;
  enabled: boolean;
  /**
   * Null means no end, which a TestFlight release may not have.
   */
  expires_at: string | null;
  revision: number;
}

/**
 * One to three parts without leading zeros. Up to nine digits each keeps a part exact as a number.
 */
const VERSION = /^(0|[1-9]\d{0,8})(\.(0|[1-9]\d{0,8})){0,2}$/;
/**
 * One whole number from 1 up: 12 passes, 0 and 1.2 don't.
 */
const BUILD_OF_ANDROID = /^[1-9]\d*$/;
/**
 * The zone is required; without it the same text would mean another moment on a phone elsewhere.
 */
const DATE_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,3})?(Z|[+-]\d\d:\d\d)$/;

export function isVersion(value: unknown): value is string {
  return typeof value === 'string' && VERSION.test(value);
}

/**
 * The list is widened to unknown because includes would otherwise accept nothing but a channel as
 * its argument.
 */
export function isChannel(value: unknown): value is ReleaseChannel {
  return (CHANNELS as readonly unknown[]).includes(value);
}

/**
 * Whatever isn't iOS is treated as Android.
 */
export function channelsFor(platform: string): ReleaseChannel[] {
  return platform === 'ios' ? ['appstore', 'testflight'] : ['rustore', 'apk'];
}

/** A missing part counts as 0: 1.2 is 1.2.0. */
export function compareVersions(a: string, b: string): -1 | 0 | 1 {
  // Both texts must have passed isVersion: other parts could turn into NaN, which would upset the
  // comparison.
  const [left, right] = [a, b].map((version) => version.split('.').map(Number)) as [
    number[],
    number[],
  ];
  for (let part = 0; part < Math.max(left.length, right.length); part += 1) {
    // The first part that differs decides. For 1.10 and 1.9 the first parts are equal, then 10 - 9
    // gives 1.
    const difference = (left[part] ?? 0) - (right[part] ?? 0);
    if (difference !== 0) return difference > 0 ? 1 : -1;
  }
  return 0;
}

const hostOf = (origin: string) => parseUrl(origin)?.hostname;

/** Whether the address is one where this channel really has the app: a rider installs what is there. */
export function validReleaseUrl(channel: ReleaseChannel, text: string): boolean {
  // The length is tested before parsing, and an address that is too long is refused like one that
  // can't be parsed.
  const url = text.length <= 2048 ? parseUrl(text) : null;
  // Only an address in normal form means the same to everybody who reads it.
  if (!url || url.href !== text || url.protocol !== 'https:') return false;
  // Parts that could make an address look like another are refused for all channels. The query is
  // left to each channel below.
  if (url.username || url.password || url.port || url.hash) return false;
  const { hostname, pathname, search } = url;
  // The path begins with a slash, so the first piece is empty and is skipped.
  const [, ...path] = pathname.split('/');
  switch (channel) {
    case 'appstore': {
      // A two-letter country may come first. From /ru/app/velq/id123 it is taken off, which leaves
      // app and then velq and id123.
      const [app, ...rest] = /^[a-z]{2}$/.test(path[0]!) ? path.slice(1) : path;
      // The last part must be the whole id, so id1234 doesn't pass for id123. Without an id in the
      // settings no App Store address passes.
      const isOurs = STORES.appStoreId !== '' && rest.at(-1) === `id${STORES.appStoreId}`;
      // At most a name and the id may follow, and an empty part, as from a double slash, is
      // refused.
      const isPage = app === 'app' && rest.length <= 2 && rest.every(Boolean);
      return hostname === hostOf(STORES.appStore) && !search && isPage && isOurs;
    }
    case 'rustore':
      // There is one page, so the whole text has to match, query included.
      return text === STORES.ruStorePage;
    case 'testflight': {
      const isInvitation = /^\/join\/[A-Za-z0-9]{8}$/.test(pathname);
      return hostname === hostOf(STORES.testFlight) && !search && isInvitation;
    }
    case 'apk':
      // Host names are compared whole, so a longer name that merely begins with ours fails. A
      // query is allowed here, but the bare front page isn't a download.
      return APK_ORIGINS.some((origin) => hostOf(origin) === hostname) && pathname !== '/';
  }
}

function isDateTime(value: unknown): boolean {
  // Both tests are needed: the pattern fixes the form but lets month 13 through, which Date.parse
  // turns into NaN.
  return typeof value === 'string' && DATE_TIME.test(value) && Number.isFinite(Date.parse(value));
}

/**
 * The order matters: the channel has to be known before its rule for addresses can be applied.
 */
function isReleaseInput(row: Fields): row is Fields & Omit<AppRelease, 'revision'> {
  const { channel, version, build, url, enabled, expires_at: end } = row;
  if (!isChannel(channel) || !isVersion(version) || !isVersion(build)) return false;
  if (typeof url !== 'string' || !validReleaseUrl(channel, url)) return false;
  const isForAndroid = channelsFor('android').includes(channel);
  // A TestFlight release must state its end, while the other channels may give null. Android
  // builds must also be one whole number.
  return (
    typeof enabled === 'boolean' &&
    (end === null ? channel !== 'testflight' : isDateTime(end)) &&
    (!isForAndroid || BUILD_OF_ANDROID.test(build))
  );
}

/** What whoever publishes a version has to say of it. */
export function parseReleaseInput(row: unknown): Omit<AppRelease, 'revision'> {
  if (!isRecord(row) || !isReleaseInput(row)) throw new Error('Некорректные сведения о выпуске');
  // Picks out the known fields, so other columns of the row don't travel on.
  const { channel, version, build, url, enabled, expires_at } = row;
  return { channel, version, build, url, enabled, expires_at };
}

export function parseRelease(row: unknown): AppRelease {
  const release = parseReleaseInput(row);
  // The cast holds because the call above has already thrown for anything but a record.
  const { revision } = row as Fields;
  if (!Number.isSafeInteger(revision) || Number(revision) < 1) {
    throw new Error('Некорректная ревизия выпуска');
  }
  return { ...release, revision: Number(revision) };
}

/**
 * The end itself is already too late: a release that ends now has expired.
 */
export function hasExpired({ expires_at: end }: AppRelease, now: number): boolean {
  return end !== null && Date.parse(end) <= now;
}

/** Whether the rider can have something newer. The build decides; the version may only not fall. */
export function availableRelease(
  release: AppRelease,
  installation: AppInstallation,
  now: number,
): boolean {
  // An installation whose channel is unknown matches no release. From build 11 of 1.2, build 12 of
  // 1.2.0 is an update: the build is higher and the versions are equal.
  return (
    release.channel === installation.channel &&
    release.enabled &&
    !hasExpired(release, now) &&
    compareVersions(release.build, installation.build) === 1 &&
    compareVersions(release.version, installation.version) >= 0
  );
}

/**
 * Names a release by what is installed. Changing its address, end or revision leaves the key as it
 * was.
 */
export function releaseKey({ channel, version, build }: AppRelease): string {
  return `${channel}:${version}:${build}`;
}

/** Android's own installers: the rider has opened an APK. */
const APK_INSTALLERS: readonly unknown[] = [
  null,
  'com.android.packageinstaller',
  'com.google.android.packageinstaller',
  'com.samsung.android.packageinstaller',
];

function androidChannel(installer: unknown): ReleaseChannel | null {
  // RuStore's own installer is the one store recognised on Android.
  if (installer === 'ru.vk.store') return 'rustore';
  // Includes tells null from undefined, so a missing answer isn't taken for an opened APK but
  // gives null.
  return APK_INSTALLERS.includes(installer) ? 'apk' : null;
}

/**
 * The name of the receipt tells the two iOS channels apart; any other name leaves the choice to
 * the rider.
 */
function iosChannel(receipt: unknown): ReleaseChannel | null {
  if (receipt === 'sandboxReceipt') return 'testflight';
  return receipt === 'receipt' ? 'appstore' : null;
}

/** Null for a copy that no channel updates, such as a developer's. */
export function parseInstallation(info: unknown): AppInstallation | null {
  if (!isRecord(info)) return null;
  const { platform, applicationId, version, build, debug, installer, receiptName } = info;
  // Only an explicit false passes, so a copy that doesn't say whether it is a debug build is
  // treated as one.
  if (debug !== false || !isVersion(version) || !isVersion(build)) return null;
  // Each platform has its own application id, and both must fit together. An unknown channel still
  // gives an installation, unlike a foreign id.
  if (platform === 'android' && applicationId === 'com.velq.app') {
    return { platform, version, build, channel: androidChannel(installer) };
  }
  if (platform === 'ios' && applicationId === 'com.velq.ios') {
    return { platform, version, build, channel: iosChannel(receiptName) };
  }
  return null;
}
