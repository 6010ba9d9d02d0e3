/*
 * Runs the path from a recorded event through the report to the shared file, on a simulated device
 * with its own clock, files and share sheet. Each test starts with an empty device and freshly
 * loaded modules. The cases cover what enters a report, a system that doesn't answer, the clearing
 * of old files and an account that changes midway.
 */
import { resetDevice } from '@/test/device';
import { passTime, passTimeUntil, wallTime } from '@/test/platform/clock';
import {
  cacheDirectory,
  listFiles,
  readText,
  setModifiedAt,
  writeText,
} from '@/test/platform/files';
import { locationPermission, setLocation } from '@/test/platform/location';
import { setRelease } from '@/test/platform/release';
import { setCanShareFiles, sharedItems } from '@/test/platform/share';

const MISHA = '11111111-1111-4111-8111-111111111111';
const FOLDER = `${cacheDirectory}diagnostics/${MISHA}/`;

/**
 * The negative `pssKb` is there to come out as null, while the other numbers pass.
 */
const exit = (timestamp: number) => ({
  timestamp,
  reason: 3,
  status: 9,
  importance: 125,
  pssKb: -1,
  rssKb: 2048,
});

/**
 * Only types are taken here; the code itself is loaded before each test.
 */
let shareDiagnostics: typeof import('./export').shareDiagnostics;
let recordDiagnostic: typeof import('./journal').recordDiagnostic;
let buildDiagnosticReport: typeof import('./report').buildDiagnosticReport;

beforeEach(async () => {
  resetDevice();
  // The journal keeps its queue, its counts and its memory of repeats in module variables. Without
  // a fresh load they would leak from one test into the next.
  jest.resetModules();
  ({ shareDiagnostics } = await import('./export'));
  ({ recordDiagnostic } = await import('./journal'));
  ({ buildDiagnosticReport } = await import('./report'));
});

test('a report puts the journal beside the state of the device', async () => {
  await recordDiagnostic(MISHA, null, 'app_open', { state: 'active' });
  const openedAt = wallTime();
  passTime(60_000);
  setLocation({
    foreground: locationPermission('granted'),
    background: locationPermission('denied'),
  });
  // The three exits lie 1 ms before `openedAt`, exactly on it and 1 ms after the present. Only the
  // middle one belongs in the report. The line break in the maker's name and the 150 characters of
  // the model test the text filter.
  setRelease({
    diagnostics: {
      available: true,
      manufacturer: 'Garage\nPhones',
      model: 'M'.repeat(150),
      sdk: 35,
      batteryPercent: 40,
      powerSave: true,
      batteryOptimizationExempt: null,
      backgroundRestricted: false,
      recordingServiceRunning: false,
      lowMemoryKillReportSupported: true,
      exits: [exit(openedAt - 1), exit(openedAt), exit(wallTime() + 1)],
    },
  });
  const report = await buildDiagnosticReport(MISHA);
  // Compares only the fields named here, but an array must match in length, so the two dropped
  // exits are checked as well.
  expect(report).toMatchObject({
    format: 'velq-diagnostics-v1',
    exportedAt: new Date(wallTime()).toISOString(),
    ownerId: MISHA,
    events: [{ event: 'app_open', data: { state: 'active' } }],
    lostEvents: 0,
    device: {
      version: '1.0.0',
      nativeStatus: 'available',
      manufacturer: 'Garage Phones',
      model: 'M'.repeat(100),
      powerSave: true,
      batteryOptimizationExempt: null,
      exits: [{ timestamp: openedAt, reason: 3, pssKb: null, rssKb: 2048 }],
      foregroundPermission: { status: 'granted' },
      backgroundPermission: { status: 'denied' },
    },
  });
});

// The background question never settles, so only the time limit in `ask` can end it. The other
// answers must still arrive.
test('a device that says nothing still gets its report', async () => {
  setRelease({ installation: null });
  const silent = jest
    .spyOn(await import('@/test/platform/location'), 'getBackgroundPermission')
    .mockReturnValue(new Promise(() => {}));
  const { device } = await passTimeUntil(buildDiagnosticReport(MISHA));
  silent.mockRestore();
  expect(device).toMatchObject({
    version: null,
    nativeStatus: 'unavailable',
    exits: [],
    backgroundPermission: { status: 'unavailable' },
    locationServicesEnabled: true,
  });
});

test('shares a file and keeps the newest five of the last day', async () => {
  // Ages run from 1 to 6 seconds, except that file 2 is two days old. Newest first that gives 1,
  // 3, 4, 5, 6, 2: the first four stay, 6 is beyond the count, and 2 is beyond it and too old. The
  // new report makes five.
  for (let age = 1; age <= 6; age += 1) {
    await writeText(`${FOLDER}${age}.json`, '{}');
    setModifiedAt(`${FOLDER}${age}.json`, wallTime() - (age === 2 ? 2 * 86_400_000 : age * 1000));
  }
  await expect(shareDiagnostics(MISHA, () => true)).resolves.toBe(true);
  const names = (await listFiles(FOLDER)).map(({ name }) => name);
  // The new file has a random name, so only the four old ones are compared by name.
  expect(names.slice(0, 4)).toEqual(['1.json', '3.json', '4.json', '5.json']);
  expect(names).toHaveLength(5);
  const [shared] = sharedItems();
  expect(shared).toMatchObject({
    mimeType: 'application/json',
    typeIdentifier: 'public.json',
  });
  expect(JSON.parse(await readText(shared?.uri ?? ''))).toMatchObject({ ownerId: MISHA });
});

test('an account that changes on the way leaves no file and opens no sheet', async () => {
  // `isCurrent` says yes `changes` times and then no, so the rounds stop at each of the four
  // checks in turn. In the last round the file is already written and has to be deleted again.
  for (let changes = 0; changes < 4; changes += 1) {
    let looks = 0;
    await expect(shareDiagnostics(MISHA, () => looks++ < changes)).resolves.toBe(false);
  }
  expect(await listFiles(FOLDER)).toEqual([]);
  expect(sharedItems()).toEqual([]);
  // With the account unchanged, a device that can't share is an error with a message, not a quiet
  // false.
  setCanShareFiles(false);
  await expect(shareDiagnostics(MISHA, () => true)).rejects.toThrow('Отправка файлов недоступна');
});
