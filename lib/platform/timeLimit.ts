import { after } from '@/lib/platform/clock';

/** What the work gives, or what `late` does if that takes longer. The work itself goes on. */
export async function withinTime<Result, Late>(
  ms: number,
  work: Promise<Result>,
  late: () => Late,
): Promise<Result | Late> {
  let stopTimer = () => {};
  const end = new Promise<void>((resolve) => {
    stopTimer = after(ms, resolve);
  });
  try {
    return await Promise.race([work, end.then(late)]);
  } finally {
    stopTimer();
  }
}
