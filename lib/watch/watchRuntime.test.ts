import type { WatchNative } from '@/lib/platform/watch';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { setAppActivity } from '@/test/platform/appState';
import { passTime, wallTime } from '@/test/platform/clock';
import { locationPermission, setLocation } from '@/test/platform/location';
import { ANNA, BORIS, openApp, rider, settle, type App } from '@/test/recording';

import type { WatchReply, WatchStatus } from './watchProtocol';

const uuid = (number: number) => `c0000000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/** A watch that hears and remembers, and whose link works. */
function pretendedWatch() {
  let onCommand: (command: unknown) => void = () => {};
  const shown: WatchStatus[] = [];
  const replies: WatchReply[] = [];
  const inbox: { id: string }[] = [];
  const native: WatchNative = {
    activate: async () => {},
    publish: async (status) => void shown.push(status as WatchStatus),
    addListener(event: string, listener: (command: unknown) => void) {
      if (event === 'command') onCommand = listener;
      return { remove: () => {} };
    },
    pendingCommands: async () => [],
    claim: async () => true,
    reply: async (_id, reply) => void replies.push(reply as WatchReply),
    inbox: async () => [...inbox],
    acknowledge: async (id) =>
      void inbox.splice(
        inbox.findIndex((batch) => batch.id === id),
        1,
      ),
    purgeOwner: async () => {},
  };
  let commands = 0;
  return {
    native,
    shown,
    inbox,
    /** Gives a command as the watch would after its latest status, and waits for the answer. */
    async press(action: string, changes: object = {}): Promise<WatchReply> {
      const { token = '', sessionId = '' } = shown.at(-1) ?? {};
      commands += 1;
      const expiresAt = wallTime() + 12_000;
      const answered = replies.length;
      onCommand({ id: uuid(commands), action, token, sessionId, expiresAt, ...changes });
      await eventually(() => expect(replies.length).toBeGreaterThan(answered));
      await settle();
      return replies.at(-1)!;
    },
  };
}

let app: App;
let watch: ReturnType<typeof pretendedWatch>;
let stop: () => void;

beforeEach(async () => {
  resetDevice();
  jest.resetModules();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  app = await openApp();
  const { useAccountState } = await import('@/lib/account/accountState');
  useAccountState.setState({ initialized: true, loading: false, phoneVerified: true });
  const granted = locationPermission('granted');
  setLocation({ foreground: granted, background: granted });
  watch = pretendedWatch();
  const { startWatchRuntime } = await import('./watchRuntime');
  stop = startWatchRuntime(watch.native);
  await settle();
});
afterEach(() => stop());

const failure = (error: string) => expect.objectContaining({ ok: false, error }) as WatchReply;

it('drives a ride from its start to its finish', async () => {
  expect(watch.shown).toMatchObject([{ ownerId: ANNA, phase: 'idle', sessionId: '' }]);
  expect(await watch.press('start')).toMatchObject({ ok: true, status: { phase: 'recording' } });
  expect(app.session()).toMatchObject({ isRecording: true, motorcycleId: null });
  // Nothing but the clock moves.
  await rider().ride(20, { channels: 'none' });
  const clocks = watch.shown.filter(({ elapsed }) => elapsed > 0).map(({ elapsed }) => elapsed);
  expect(clocks).toEqual([5, 10, 15, 20]);

  expect(await watch.press('start')).toEqual(failure('Заезд уже идёт'));
  expect(await watch.press('pause')).toMatchObject({ ok: true, status: { phase: 'paused' } });
  expect(await watch.press('resume')).toMatchObject({ ok: true, status: { phase: 'recording' } });
  expect(await watch.press('finish')).toMatchObject({ ok: true, status: { phase: 'idle' } });
  expect(await watch.press('pause')).toEqual(failure('Заезд изменился'));
});

it('runs a repeated command once and answers it the same', async () => {
  const id = uuid(99);
  await watch.press('start', { id });
  await watch.press('pause');
  expect(await watch.press('start', { id })).toMatchObject({
    ok: true,
    status: { phase: 'paused' },
  });
});

it.each([
  ['that came too late', () => ({ expiresAt: wallTime() }), /^Команда устарела/],
  ['from a clock that runs ahead', () => ({ expiresAt: wallTime() + 12_001 }), /^Команда устарела/],
  ['for another ride', () => ({ sessionId: uuid(7) }), /^Заезд изменился\. Обновите/],
  ['of an unknown kind', () => ({ action: 'erase' }), /^Некорректная команда/],
  ['that proves nothing', () => ({ token: uuid(7) }), /обновите связь$/],
])('refuses a command %s', async (_, changes, error) => {
  const reply = await watch.press('start', changes());
  expect(reply).toMatchObject({ ok: false, error: expect.stringMatching(error) as string });
  expect(app.session().isRecording).toBe(false);
});

it('takes no commands that were meant for another account', async () => {
  const { token } = watch.shown.at(-1)!;
  app.signIn(BORIS);
  await settle();
  expect(watch.shown.at(-1)).toMatchObject({ ownerId: BORIS });
  expect(await watch.press('start', { token })).toEqual(
    failure('Откройте VELQ на iPhone и обновите связь'),
  );
});

it('starts nothing from a pocket without a lasting permission', async () => {
  setLocation({ background: locationPermission('denied') });
  setAppActivity('background');
  const reply = await watch.press('start');
  expect(reply).toMatchObject({ ok: false, error: expect.stringContaining('«Всегда»') as string });
});

it('takes heart rates, and leaves what it does not understand', async () => {
  await watch.press('start');
  const { sessionId } = app.session();
  const samples = [{ timestamp: wallTime(), bpm: 120 }];
  const batch = { version: 1, kind: 'heart', ownerId: ANNA, sessionId, samples };
  const odd = { ...batch, id: uuid(2), version: 2 };
  watch.inbox.push({ ...batch, id: uuid(1) } as { id: string }, odd);
  passTime(15_000);
  await eventually(() => expect(watch.inbox).toEqual([odd]));
  const { getHeartSamples } = await import('@/lib/heartRate/heartSamples');
  expect(await getHeartSamples(ANNA, sessionId!)).toEqual(samples);
});

it('has nothing to do on a phone without a watch', async () => {
  const { startWatchRuntime } = await import('./watchRuntime');
  expect(startWatchRuntime()).not.toThrow();
});
