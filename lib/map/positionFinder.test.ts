import { resetDevice } from '@/test/device';
import { passTime, wallTime } from '@/test/platform/clock';
import { fixAt, locationPermission, setLocation } from '@/test/platform/location';

import { createPositionFinder } from './positionFinder';

beforeEach(resetDevice);

const TAGANROG = { latitude: 47.24, longitude: 38.9 };

function create() {
  const found: object[] = [];
  const finder = createPositionFinder((position) => found.push(position));
  return { ...finder, found, state: finder.store.getState };
}

test('hands over the position once, however often it is asked meanwhile', async () => {
  setLocation({ position: fixAt({ ...TAGANROG, timestamp: wallTime() - 30_000 }) });
  const { locate, found, state } = create();
  await Promise.all([locate(), locate()]);
  expect(found).toEqual([TAGANROG]);
  expect(state()).toEqual({ locating: false, position: TAGANROG, error: null });
});

const refused = locationPermission('denied');

test.each<[string, () => void, string]>([
  [
    'no permission',
    () => setLocation({ answers: { foreground: refused, background: refused } }),
    'Доступ к геопозиции выключен. Разрешите его в настройках телефона или перемещайте карту вручную.',
  ],
  [
    'location switched off',
    () => setLocation({ servicesEnabled: false }),
    'Геолокация телефона выключена. Включите её в настройках и повторите.',
  ],
  [
    'a position that is none',
    () => setLocation({ position: fixAt({ latitude: NaN }) }),
    'Телефон не смог определить позицию. Попробуйте ещё раз на открытом месте.',
  ],
  ['a failure of the device', () => {}, 'Current location is unavailable'],
])('says what is wrong: %s', async (_, happen, error) => {
  happen();
  const { locate, found, state } = create();
  await locate();
  expect(found).toEqual([]);
  expect(state()).toEqual({ locating: false, position: null, error });
});

/** The device takes its time: the answer comes when the test says so. */
async function withSlowDevice(work: (answer: () => Promise<void>) => Promise<void>) {
  const location = jest.requireActual<typeof import('@/test/platform/location')>(
    '@/test/platform/location',
  );
  let answer = () => {};
  const current = jest
    .spyOn(location, 'getCurrentPosition')
    .mockImplementation(() => new Promise((resolve) => (answer = () => resolve(fixAt(TAGANROG)))));
  await work(async () => {
    answer();
    await new Promise(setImmediate);
  });
  current.mockRestore();
}

test.each<[string, (finder: ReturnType<typeof create>) => void, string | null]>([
  ['the rider gave up', (finder) => finder.cancel(), null],
  [
    '15 seconds went by',
    () => passTime(15_000),
    'Позиция пока не определилась. Попробуйте ещё раз или перемещайте карту вручную.',
  ],
])('a late answer changes nothing: %s', async (_, happen, error) => {
  await withSlowDevice(async (answer) => {
    const finder = create();
    const attempt = finder.locate();
    await new Promise(setImmediate);
    expect(finder.state().locating).toBe(true);
    happen(finder);
    await answer();
    await attempt;
    expect(finder.found).toEqual([]);
    expect(finder.state()).toEqual({ locating: false, position: null, error });
  });
});
