import { resetDevice } from '@/test/device';
import { passDarkTime, passTime, setWallTime, wallTime } from '@/test/platform/clock';

const HOUR = 3_600_000;
const MINUTE = 60_000;

let server: number;
let time: typeof import('./serverTime');
beforeEach(async () => {
  resetDevice();
  jest.resetModules();
  time = await import('./serverTime');
  server = wallTime();
});

/** Time goes by for both, and the phone may sleep meanwhile. */
function pass(ms: number, isDark = false) {
  server += ms;
  if (isDark) passDarkTime(ms);
  else passTime(ms);
}

const setClock = (leadMs: number) => setWallTime(server + leadMs);

const answer = (wayMs = 0) =>
  time.hearServerTime(async () => {
    const date = new Date(server).toUTCString();
    pass(wayMs);
    return new Response(null, { headers: { date } });
  });

const error = () => Math.abs(time.serverTime() - server);

test.each([
  ['right', 0],
  ['three hours ahead', 3 * HOUR],
  ['three hours behind', -3 * HOUR],
])('the time of the server on a phone whose clock is %s', async (_clock, lead) => {
  setClock(lead);
  expect(error()).toBe(Math.abs(lead));
  await answer(400);
  expect(error()).toBeLessThan(1500);
  pass(9 * HOUR, true);
  expect(error()).toBeLessThan(1500);
  if (lead === 0) expect(time.serverTime()).toBe(wallTime());
});

test('a clock that is corrected while the app is open', async () => {
  await answer();
  const jumps = jest.fn();
  time.subscribeServerTime(jumps);
  pass(MINUTE);
  setClock(-HOUR);
  expect(error()).toBeLessThan(1000);
  await answer();
  expect(jumps).not.toHaveBeenCalled();
  setClock(HOUR);
  await answer();
  expect(jumps).toHaveBeenCalledTimes(1);
  expect(error()).toBeLessThan(1500);
  expect(time.clockLead()).toBeGreaterThan(HOUR - 1500);
});

test('an answer that waited in a sleeping phone says nothing', async () => {
  await answer();
  await time.hearServerTime(async () => {
    const date = new Date(server).toUTCString();
    pass(8 * HOUR, true);
    return new Response(null, { headers: { date } });
  });
  expect(error()).toBeLessThan(1500);
});
