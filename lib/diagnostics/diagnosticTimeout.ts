import { after } from '@/lib/platform/clock';

/** Stops waiting after `ms`; the work itself goes on. */
export async function diagnosticTimeout<Result>(work: Promise<Result>, ms = 5000): Promise<Result> {
  let cancel = () => {};
  const timeout = new Promise<never>((_resolve, reject) => {
    cancel = after(ms, () => reject(new Error('Диагностика не ответила. Повторите попытку.')));
  });
  try {
    return await Promise.race([work, timeout]);
  } finally {
    cancel();
  }
}
