/*
 * Checks on a simulated clock what a waiting screen gets: an answer in time, a failure at the
 * deadline, or a cancellation. openWork lets a test decide when the work ends, so the answer can
 * come before or after the deadline. The last test adds large reads, which wait for the screens.
 */
import { passTime } from '@/test/platform/clock';

import { patientQuery, queryWithDeadline, screensFirst } from './queryDeadline';

const LATE = 'Сервер не ответил вовремя. Повторите загрузку.';
const CANCELLED = 'Загрузка отменена.';

/** Work that somebody else finishes. */
function openWork() {
  let finish: (value: string) => void = () => {};
  const work = jest.fn<Promise<string>, [AbortSignal]>(
    () => new Promise((resolve) => (finish = resolve)),
  );
  // Wrapped, because `finish` is replaced only when the work starts; handing it out directly would
  // give the empty function.
  return { work, finish: (value: string) => finish(value) };
}

it('gives the answer that comes in time', async () => {
  const { work, finish } = openWork();
  const query = queryWithDeadline(work);
  expect(work).not.toHaveBeenCalled();
  await null;
  passTime(19_999);
  finish('ответ');
  await expect(query.promise).resolves.toBe('ответ');
  // This reaches the full 20 seconds, and the signal of a query that has its answer must stay
  // untouched.
  passTime(1);
  expect(work.mock.calls[0]![0].aborted).toBe(false);
});

it('gives up after 20 seconds, whatever happens later', async () => {
  const { work, finish } = openWork();
  const query = queryWithDeadline(work);
  await null;
  passTime(20_000);
  expect(work.mock.calls[0]![0].aborted).toBe(true);
  query.cancel();
  finish('поздно');
  await expect(query.promise).rejects.toThrow(LATE);
});

it('never starts what is cancelled at once, and passes failures on', async () => {
  const { work } = openWork();
  const query = queryWithDeadline(work);
  query.cancel();
  await expect(query.promise).rejects.toThrow(CANCELLED);
  expect(work).not.toHaveBeenCalled();
  const failing = queryWithDeadline(() => {
    throw new Error('forbidden');
  });
  await expect(failing.promise).rejects.toThrow('forbidden');
});

it('lets large reads begin once a screen has its answer, or has said that none comes', async () => {
  const { work, finish } = openWork();
  const query = patientQuery(work);
  const begin = jest.fn();
  const begun = screensFirst().then(begin);
  // Lets the waiting promise callbacks run first, so `begin` is really held back.
  await new Promise(setImmediate);
  expect(begin).not.toHaveBeenCalled();
  passTime(20_000);
  await begun;
  finish('поздно');
  await expect(query.promise).rejects.toThrow(LATE);
  await expect(query.answer).resolves.toBe('поздно');
});
