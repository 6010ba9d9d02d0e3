import { withinTime } from '@/lib/platform/timeLimit';

/** Stops waiting after `ms`; the work itself goes on. */
export function diagnosticTimeout<Result>(work: Promise<Result>, ms = 5000): Promise<Result> {
  return withinTime(ms, work, (): never => {
    throw new Error('Диагностика не ответила. Повторите попытку.');
  });
}
