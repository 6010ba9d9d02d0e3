import type { HeartSample } from './heartBatch';

export const HEART_CHART = { width: 300, height: 90 } as const;

/** After a longer silence of the watch nobody knows what lay between: the line breaks there. */
const GAP_MS = 30_000;
const MOST_POINTS = 600;

export interface HeartFigures {
  averageBpm: number;
  maxBpm: number;
  /** One line for each stretch without a gap, as the points of an SVG polyline. */
  lines: string[];
}

function thin<Item>(run: readonly Item[]): Item[] {
  const step = Math.max(1, Math.ceil(run.length / MOST_POINTS));
  return run.filter((_item, index) => index % step === 0 || index === run.length - 1);
}

/** The figures and the chart of a ride's heart rates, which come in order; null without any. */
export function heartFigures(samples: readonly HeartSample[]): HeartFigures | null {
  const first = samples[0];
  if (!first) return null;
  let lowest = 300;
  let highest = 0;
  let sum = 0;
  const runs: HeartSample[][] = [];
  let previousAt = -Infinity;
  for (const sample of samples) {
    lowest = Math.min(lowest, sample.bpm);
    highest = Math.max(highest, sample.bpm);
    sum += sample.bpm;
    if (sample.timestamp - previousAt > GAP_MS) runs.push([]);
    runs.at(-1)!.push(sample);
    previousAt = sample.timestamp;
  }

  const spanMs = Math.max(1, previousAt - first.timestamp);
  const range = Math.max(1, highest - lowest);
  const place = ({ timestamp, bpm }: HeartSample) => {
    const x = 5 + ((timestamp - first.timestamp) / spanMs) * 290;
    const y = 80 - ((bpm - lowest) / range) * 70;
    return `${x},${y}`;
  };
  return {
    averageBpm: Math.round(sum / samples.length),
    maxBpm: Math.round(highest),
    lines: runs.map((run) => thin(run).map(place).join(' ')),
  };
}
