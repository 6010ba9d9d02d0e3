import { monitorEventLoopDelay } from 'node:perf_hooks';

export interface Measured {
  points: number;
  seconds: number;
  /** The longest time for which the interface would have stood still. */
  longestBlockMs: number;
  /** Memory in use at its highest, above what was in use before. */
  peakMegabytes: number;
}

const turnOfLoop = () => new Promise((resolve) => setTimeout(resolve, 5));

function megabytes(): number {
  const { heapUsed, external } = process.memoryUsage();
  return (heapUsed + external) / 2 ** 20;
}

export async function measure(points: number, work: () => Promise<unknown>): Promise<Measured> {
  const delay = monitorEventLoopDelay({ resolution: 1 });
  globalThis.gc?.();
  const before = megabytes();
  let peak = before;
  const sampling = setInterval(() => {
    peak = Math.max(peak, megabytes());
  }, 5);
  delay.enable();
  // The histogram knows a block only between two turns of the loop.
  await turnOfLoop();
  const start = performance.now();
  await work();
  const seconds = (performance.now() - start) / 1000;
  await turnOfLoop();
  delay.disable();
  clearInterval(sampling);
  return { points, seconds, longestBlockMs: delay.max / 1e6, peakMegabytes: peak - before };
}
