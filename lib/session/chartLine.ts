import type { InsightSample } from '@/lib/history/rideInsights';

/** The box that every chart is drawn in, whatever size it is shown in. */
export const CHART_BOX = { width: 300, height: 120, ground: 110 } as const;

const LEFT = 4;
const WIDTH = 292;
const BOTTOM = 106;
const HEIGHT = 96;
/** More than the pixels that a phone has for them. */
const MOST_SAMPLES = 500;

interface ChartLine {
  /** SVG path data; a break in the recording stays open. */
  line: string;
  lowest: number;
  highest: number;
  durationMs: number;
}

/** Null with fewer than two samples. */
export function chartLine(samples: readonly InsightSample[]): ChartLine | null {
  const first = samples[0];
  const last = samples.at(-1);
  if (!first || !last || samples.length < 2) return null;
  let lowest = Infinity;
  let highest = -Infinity;
  for (const { value } of samples) {
    lowest = Math.min(lowest, value);
    highest = Math.max(highest, value);
  }
  const durationMs = last.time - first.time;
  const range = highest - lowest;
  const place = ({ time, value }: InsightSample) => {
    const x = LEFT + ((time - first.time) / (durationMs || 1)) * WIDTH;
    const y = BOTTOM - (range ? (value - lowest) / range : 0.5) * HEIGHT;
    return [x.toFixed(1), y.toFixed(1)] as const;
  };

  const step = Math.max(1, Math.ceil(samples.length / MOST_SAMPLES));
  let line = '';
  let drawnSegment: number | undefined;
  samples.forEach((sample, index) => {
    const { segment } = sample;
    const isEdge =
      samples[index - 1]?.segment !== segment || samples[index + 1]?.segment !== segment;
    if (index % step !== 0 && !isEdge) return;
    const [x, y] = place(sample);
    line += `${segment === drawnSegment ? 'L' : 'M'}${x},${y} `;
    drawnSegment = segment;
  });
  return { line, lowest, highest, durationMs };
}
