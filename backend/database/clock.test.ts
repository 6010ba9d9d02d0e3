import { startTestBackend } from '@/test/backend';

import { risingClock } from './clock';

afterEach(() => jest.restoreAllMocks());

test('no two steps share a moment, however fast they follow', async () => {
  const { db, close } = await startTestBackend();
  jest.spyOn(Date, 'now').mockReturnValue(Date.now());
  const { rows } = await db.query<{ moments: number }>(
    'select count(distinct clock_timestamp())::int as moments from generate_series(1, 1000)',
  );
  expect(rows).toEqual([{ moments: 1000 }]);
  await close();
});

test('a clock that somebody sets back is followed', () => {
  const now = jest.spyOn(Date, 'now').mockReturnValue(7_200_000);
  const clock = risingClock();
  expect(clock()).toBe(7_200_000);
  now.mockReturnValue(3_600_000);
  expect(clock()).toBe(3_600_000);
});
