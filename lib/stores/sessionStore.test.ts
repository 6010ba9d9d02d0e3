/*
 * Drives the session store through its public actions against a simulated phone, whose clock,
 * permissions, GPS service and app state the tests set. Each test gets a reset device and freshly
 * loaded modules. Many of them start an action, change the phone while it waits, and then look at
 * both the store and the GPS channels still running. settle lets pending work go on, while
 * passTime moves the clock.
 */
import { resetDevice, restartApp } from '@/test/device';
import { pressAlert } from '@/test/platform/alerts';
import { setAppActivity } from '@/test/platform/appState';
import { passTime, passTimeUntil } from '@/test/platform/clock';
import {
  backgroundUpdates,
  locationPermission,
  setLocation,
  watchCount,
} from '@/test/platform/location';
import { setRelease } from '@/test/platform/release';
import { ANNA, BORIS, openApp, rider, settle, type App } from '@/test/recording';

/**
 * Replaced when a test restarts the app, so helpers read it at the time of the call.
 */
let app: App;
beforeEach(async () => {
  resetDevice();
  jest.resetModules();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  app = await openApp();
});

const allRides = async () => (await app.getDB()).getAllAsync('SELECT id FROM local_sessions');
/**
 * Foreground watches first, then background updates: [1, 1] while a ride records, [0, 0] once GPS
 * rests.
 */
const gpsRuns = () => [watchCount(), backgroundUpdates().size];

test('one ride at a time, from start to finish', async () => {
  const { startSession, stopSession, pauseSession } = app.session();
  // Both calls are made before either can finish; the second gives way to the start under way.
  const starts = await Promise.all([startSession(), startSession()]);
  expect(starts).toEqual([true, false]);
  await rider().ride(5);
  expect(gpsRuns()).toEqual([1, 1]);
  const { sessionId, points } = app.session();
  pauseSession();
  // A start with a paused ride loaded answers true but neither resumes nor replaces it.
  expect(await startSession()).toBe(true);
  expect(app.session()).toMatchObject({ sessionId, points, isPaused: true });

  expect(await Promise.all([stopSession(), stopSession()])).toEqual([sessionId, null]);
  expect(app.session()).toMatchObject({ isRecording: false, sessionId, elapsed: 5 });
  expect(gpsRuns()).toEqual([0, 0]);
  // A stop with nothing to finish still raises the generation by one, though it returns null.
  const { generation } = app.recordingLifecycle();
  expect(await stopSession()).toBeNull();
  expect(app.recordingLifecycle()).toEqual({ generation: generation + 1, finishing: false });
  expect(await allRides()).toHaveLength(1);
});

test('a pause takes no points and no way', async () => {
  const anna = rider();
  await app.session().startSession();
  await anna.ride(5);
  app.session().pauseSession();
  await settle();
  // Pausing does not wait for GPS to stop, hence the settle before this check.
  expect(gpsRuns()).toEqual([0, 0]);
  await anna.ride(10);
  await app.session().resumeSession();
  await anna.ride(5);
  const { points, distance, elapsed } = app.session();
  // Only index 5, the first point after the resume, opens a new segment.
  expect(points.map(({ segmentStart = false }) => segmentStart)).toEqual(
    Array.from({ length: 10 }, (_, i) => i === 5),
  );
  // Five points have four gaps of 10 metres, so two stretches make 80; the way between them is
  // left out.
  expect(distance).toBeCloseTo(80, 1);
  // The first stretch counts from the start and gives 5 seconds, the second from its first fix and
  // gives 4.
  expect(elapsed).toBe(9);
});

// The preparations are functions because the table is built before beforeEach assigns app.
test.each([
  ['without an account', () => app.signIn(null), {}, 'Войдите в аккаунт'],
  [
    'with somebody else’s motorcycle',
    () => app.signIn(ANNA, [{ id: 'his', profile_id: BORIS }]),
    { motorcycleId: 'his' },
    'Выберите мотоцикл из своего гаража',
  ],
  [
    'with location switched off',
    () => setLocation({ servicesEnabled: false }),
    {},
    'Геолокация выключена на телефоне. Включите её в настройках и повторите запись.',
  ],
])('no ride starts %s', async (_name, prepare, options, message) => {
  prepare();
  await expect(app.session().startSession(options)).rejects.toThrow(message);
  expect(app.session().isRecording).toBe(false);
  // The refusal has to come before anything is stored, or a later recovery would find a ride that
  // never began.
  expect(await allRides()).toHaveLength(0);
});

test('a ride takes the primary motorcycle, another one or none', async () => {
  app.signIn(ANNA, [
    { id: 'old', profile_id: ANNA, is_primary: false },
    { id: 'new', profile_id: ANNA, is_primary: true },
  ]);
  const chosen = [];
  // An absent motorcycleId takes the primary one, while an explicit null means none.
  for (const options of [{}, { motorcycleId: 'old' }, { motorcycleId: null }]) {
    await app.session().startSession(options);
    chosen.push(app.session().motorcycleId);
    await app.session().stopSession();
  }
  expect(chosen).toEqual(['new', 'old', null]);
});

test('a refused permission starts nothing', async () => {
  // Both the present state and the answers to a request are denied, so asking again doesn't help
  // either.
  setLocation({
    foreground: locationPermission('denied'),
    answers: { foreground: locationPermission('denied'), background: locationPermission('denied') },
  });
  expect(await app.session().startSession()).toBe(false);
  expect(app.session().isRecording).toBe(false);
});

test('without its background service a new ride waits, paused and without GPS', async () => {
  setRelease({ isServiceRunning: false });
  // The start gives up only after some time, so the clock has to move while the promise is
  // pending.
  await expect(passTimeUntil(app.session().startSession())).rejects.toThrow(
    'Не удалось включить фоновую запись. Повторите запуск в открытом приложении.',
  );
  await settle();
  // The start fails, yet its ride stays loaded, which lets the resume below go on with it.
  expect(app.session()).toMatchObject({ isRecording: true, isPaused: true });
  expect(app.gps().background).toBe('stopped');
  expect(gpsRuns()).toEqual([0, 0]);

  setRelease({ isServiceRunning: true });
  await app.session().resumeSession();
  await rider().ride(5);
  expect(app.session().isPaused).toBe(false);
  expect(app.session().points).toHaveLength(5);
});

test('a recovery that meets a start waits for it and leaves its clock alone', async () => {
  // An undecided background permission holds the start at its dialog, which leaves room for the
  // recovery to come in.
  setLocation({ background: locationPermission('undetermined') });
  const start = app.session().startSession();
  await settle();
  // The permission dialog sends the app away and back, which asks for a recovery.
  const recovery = app.session().recoverSession();
  pressAlert('Продолжить');
  expect(await Promise.all([start, recovery])).toEqual([true, true]);
  await rider().ride(5);
  // A status of null shows that the recovery answered for the started ride without loading or
  // resuming anything itself.
  expect(app.session()).toMatchObject({ isPaused: false, elapsed: 5, recoveryStatus: null });
});

test('a start finds the unfinished ride of an earlier run', async () => {
  await app.session().startSession();
  await rider().ride(5);
  const { sessionId } = app.session();
  // Memory is lost here but storage is kept, so the ride is still unfinished when the app opens
  // again.
  restartApp();
  app = await openApp();
  expect(await app.session().startSession()).toBe(true);
  expect(app.session()).toMatchObject({ sessionId, elapsed: 5, recoveryStatus: 'resumed' });
  // Dismissing takes the id of the ride, so a notice meant for another one can't clear this one.
  app.session().dismissRecoveryNotice('another');
  expect(app.session().recoveryNotice).toBe(true);
  app.session().dismissRecoveryNotice(sessionId!);
  expect(app.session().recoveryNotice).toBe(false);
  app.session().pauseSession();
  // The status follows the ride after its recovery: a pause turns 'resumed' into 'paused'.
  expect(app.session().recoveryStatus).toBe('paused');
});

test('coming back to the app in the middle of a resume leaves GPS on', async () => {
  await app.session().startSession();
  app.session().pauseSession();
  setLocation({ background: locationPermission('undetermined') });
  const resume = app.session().resumeSession();
  await settle();
  pressAlert('Продолжить');
  // The ride is still paused while the dialog is answered. Neither the account check nor the
  // recovery may take that for a reason to stop the GPS being started.
  await Promise.all([resume, app.session().reconcileAccount(ANNA), app.session().recoverSession()]);
  expect(app.session().isPaused).toBe(false);
  expect(gpsRuns()).toEqual([1, 1]);
});

test('a ride that lost its service gets it back, or says that it stands still', async () => {
  await app.session().startSession();
  await rider().ride(5);
  setRelease({ isServiceRunning: false });
  // True although the ride stands still: the result says that it is loaded, and the status says
  // how it fares.
  expect(await passTimeUntil(app.session().recoverSession())).toBe(true);
  await settle();
  expect(app.session()).toMatchObject({
    isPaused: true,
    recoveryStatus: 'interrupted',
    recoveryNotice: true,
  });
  expect(gpsRuns()).toEqual([0, 0]);

  setRelease({ isServiceRunning: null });
  // The 'interrupted' status left by the first attempt is what lets this recovery resume the ride.
  await app.session().recoverSession();
  expect(app.session()).toMatchObject({ isPaused: false, recoveryStatus: 'resumed' });
  expect(gpsRuns()).toEqual([1, 1]);
});

test('GPS goes on in a pause only while others want to see the rider', async () => {
  const app = await openApp();
  let isShown = true;
  // Imported only now because the modules were reset before the test; a static import could give
  // another instance than the one the app uses.
  const { listenToRides } = await import('@/lib/tracking/rideListener');
  listenToRides({
    onPoint: async () => {},
    needsPausedGps: () => isShown,
    onFinish: async () => {},
  });
  await app.session().startSession();
  app.session().pauseSession();
  // One second is one tick, and the tick is what checks whether a paused ride still needs GPS.
  passTime(1000);
  await settle();
  expect(gpsRuns()).toEqual([1, 1]);
  isShown = false;
  passTime(1000);
  await settle();
  expect(gpsRuns()).toEqual([0, 0]);
});

test('a rider who pauses an interrupted ride keeps it paused', async () => {
  await app.session().startSession();
  app.session().pauseSession();
  // With the app in the background the resume can't bring GPS back, so the ride ends up
  // interrupted.
  setAppActivity('background');
  await app.session().resumeSession();
  expect(app.session().recoveryStatus).toBe('interrupted');
  // Pausing again replaces 'interrupted' with the rider's own choice, and the recovery below then
  // has nothing to resume.
  app.session().pauseSession();
  setAppActivity('active');
  await app.session().recoverSession();
  expect(app.session()).toMatchObject({ isPaused: true, recoveryStatus: 'paused' });
});

test('a ride finished while its GPS still starts stays finished', async () => {
  setRelease({ isServiceRunning: false });
  const start = app.session().startSession();
  // Waits until the ride is loaded while its service still fails to start, so that the stop has
  // something to finish.
  while (!app.session().isRecording) await settle();
  const stop = app.session().stopSession();
  setRelease({ isServiceRunning: true });
  const outcomes = await passTimeUntil(Promise.all([start, stop]));
  // The start reports false because its ride is over by the time GPS could run; the stop returns
  // the id.
  expect(outcomes).toEqual([false, expect.any(String)]);
  // Ten more seconds would show up in elapsed if the start had left a clock ticking.
  passTime(10_000);
  expect(app.session()).toMatchObject({ isRecording: false, elapsed: 0 });
  expect(gpsRuns()).toEqual([0, 0]);
});

test('the store forgets a finished ride, never a running one', async () => {
  await app.session().startSession();
  app.session().reset();
  expect(app.session().isRecording).toBe(true);
  await app.session().stopSession();
  app.session().reset();
  expect(app.session()).toMatchObject({ sessionId: null, startedAt: 0 });
});
