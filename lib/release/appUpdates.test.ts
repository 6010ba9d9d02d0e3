/*
 * Drives the real update check against a test backend, with the clock, the installation and the
 * opened links under the tests' control. Each test publishes a row, starts the app, lets it check
 * and reads the state or whether the banner would show. Starting again within a test shows what
 * outlives a restart. The backend is shared by the tests, so the device and the table are reset
 * before each one.
 */
import { startTestBackend, type TestBackend } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { passTime, wallTime } from '@/test/platform/clock';
import { openedUrls } from '@/test/platform/links';
import { setRelease } from '@/test/platform/release';

const PAGE = 'https://www.rustore.ru/catalog/app/com.velq.app';
const HOUR_MS = 3_600_000;

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
// The usual start is build 1 installed by RuStore, with nothing published.
beforeEach(async () => {
  resetDevice();
  install('ru.vk.store');
  await backend.db.exec('delete from public.mobile_app_releases');
});

/**
 * The application id and the debug flag are those that parseInstallation accepts, so the installer
 * alone decides the channel.
 */
function install(installer: string | null, build = '1'): void {
  const installation = { platform: 'android', applicationId: 'com.velq.app', version: '1.0.0' };
  setRelease({ installation: { ...installation, build, installer, debug: false } });
}

/**
 * The channel has one row, so publishing again replaces its build, address and end. The version
 * stays 1.1.0 throughout, which leaves the build to tell releases apart.
 */
async function publish(build: string, expiresAtMs: number | null = null, url = PAGE) {
  await backend.db.query(
    `insert into public.mobile_app_releases (channel, version, build, url, expires_at)
     values ('rustore', '1.1.0', $1, $2, $3)
     on conflict (channel) do update
       set build = excluded.build, url = excluded.url, expires_at = excluded.expires_at`,
    [build, url, expiresAtMs && new Date(expiresAtMs).toISOString()],
  );
}

/** The app after a start, on which nobody has signed in. */
async function startApp() {
  // The modules are imported here, after the restart: a static import at the top would run once
  // for the file, before any restart.
  restartApp();
  const { appUpdates } = await import('./appUpdates');
  const { showUpdateBanner } = await import('./updateController');
  const { useSessionStore: ride } = await import('@/lib/stores/sessionStore');
  const state = appUpdates.store.getState;
  return {
    ...appUpdates,
    state,
    record: (isRecording: boolean) => ride.setState({ isRecording }),
    // Reads the state and the clock anew at each call, so time that has passed counts without
    // another check.
    isOffered: () => showUpdateBanner(state(), false, wallTime()),
  };
}

test('a newer version is offered, put off for a day, and a still newer one is offered at once', async () => {
  await publish('2');
  const app = await startApp();
  await app.check();
  expect(app.state()).toMatchObject({ status: 'available', release: { build: '2' } });
  expect(app.isOffered()).toBe(true);
  await app.snooze();
  // Putting off hides the banner and leaves the release available, as the next start shows.
  expect(app.isOffered()).toBe(false);

  // The delay holds after a restart: the release is found again but not offered.
  const next = await startApp();
  await next.check();
  expect([next.state().status, next.isOffered()]).toEqual(['available', false]);
  passTime(24 * HOUR_MS);
  // The day is over, and the banner comes back without another check.
  expect(next.isOffered()).toBe(true);
  await next.snooze();
  // Build 2 has just been put off for another day; that must not hide build 3.
  await publish('3');
  await next.check(true);
  expect(next.isOffered()).toBe(true);
});

// Each stretch is tested a second short of its end and then right at it. The table changes in
// between, so an unchanged status shows that no look took place.
test('looks every 15 minutes, and a minute after a failure', async () => {
  const app = await startApp();
  // The row can be read, but its address isn't the store page, so the check ends in an error.
  await publish('2', null, 'https://elsewhere.example/velq');
  await app.check();
  expect(app.state().status).toBe('error');
  await backend.db.exec('delete from public.mobile_app_releases');
  // The bad row is already gone. A look now would give unpublished, so a status of error means
  // that the app is still waiting.
  passTime(59_000);
  await app.check();
  expect(app.state().status).toBe('error');
  passTime(1000);
  await app.check();
  expect(app.state().status).toBe('unpublished');
  await publish('1');
  passTime(899_000);
  await app.check();
  expect(app.state().status).toBe('unpublished');
  // 899 and 1 make the 900 seconds of a quarter of an hour.
  passTime(1000);
  // An ordinary and a forced check run at once and must settle on one result. The published build
  // equals the installed one, hence current.
  await Promise.all([app.check(), app.check(true)]);
  expect(app.state().status).toBe('current');
});

test('a version whose time is over goes without a new look', async () => {
  await publish('2', wallTime() + 60_000);
  const app = await startApp();
  await app.check();
  expect(app.isOffered()).toBe(true);
  // The release ends at this very moment, and an end that equals the present counts as over.
  passTime(60_000);
  expect(app.isOffered()).toBe(false);
  // Only a minute has passed, well short of 15, yet the state lets go of the release.
  await app.check();
  expect(app.state()).toMatchObject({ status: 'unpublished', release: null });
});

test('the rider says where the app is from when the phone cannot, for this build only', async () => {
  // An installer that isn't on the list gives no channel, so the rider is asked.
  install('com.other.store');
  await publish('2');
  const app = await startApp();
  await app.check();
  expect(app.state()).toMatchObject({ status: 'select-channel', manualChannel: true });
  // This channel belongs to iOS, so on Android the choice changes nothing.
  await app.chooseChannel('appstore');
  expect(app.state().status).toBe('select-channel');
  await app.chooseChannel('rustore');
  expect(app.state().status).toBe('available');

  // The choice is remembered over a restart of the same build.
  const next = await startApp();
  await next.check();
  expect(next.state()).toMatchObject({ status: 'available', manualChannel: true });
  // The same installer with a new build: the earlier answer no longer counts.
  install('com.other.store', '2');
  const updated = await startApp();
  await updated.check();
  expect(updated.state().status).toBe('select-channel');
});

test('opens the store, but never during a ride, and says why it could not', async () => {
  await publish('2');
  const app = await startApp();
  await app.check();
  app.record(true);
  await app.openUpdate();
  // The update is available here, so the ride alone is what holds it back.
  expect(app.state().actionError).toBe('Обновить приложение можно после завершения заезда.');
  app.record(false);
  await app.openUpdate();
  expect([openedUrls(), app.state().actionError]).toEqual([[PAGE], null]);

  // No check runs between this change and the opening, so openUpdate has to find out about the new
  // row by itself.
  await publish('2', null, 'https://elsewhere.example/velq');
  await app.openUpdate();
  expect(app.state().actionError).toContain('Проверьте интернет');
  await publish('2');
  // The row stays but is switched off, which ends in another message than a failed look.
  await backend.db.exec('update public.mobile_app_releases set enabled = false');
  await app.openUpdate();
  expect(app.state()).toMatchObject({
    status: 'unpublished',
    opening: false,
    actionError: 'Это обновление больше недоступно.',
  });
  // Neither the ride nor the two failures opened anything; the one address is from the successful
  // attempt.
  expect(openedUrls()).toHaveLength(1);
});

test('a copy that no store has installed is left alone', async () => {
  // Without an installation there is no channel to ask about, and the rider isn't asked to choose
  // one.
  setRelease({ installation: null });
  const app = await startApp();
  await app.check();
  expect(app.state().status).toBe('unsupported');
});
