import { withoutMissing } from '@/lib/track/missingAltitudes';
import { runAtOnce, type SlicedWork } from '@/lib/track/slicedWork';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** Silence beyond this is a break: nothing is drawn or counted across it. */
export const RECORDING_BREAK_MS = 30_000;

const LEAST_ELEVATIONS = 3;
const MEDIAN_REACH = 2;
/** GPS altitude wavers by less than this while the rider stays level. */
const CLIMB_STEP_M = 3;
/** Samples between two chances to interrupt the work. */
const SLICE_SAMPLES = 100;

export interface InsightSample {
  /** Epoch ms. */
  time: number;
  /** km/h or metres. */
  value: number;
  /** From 1 upward; samples of one unbroken stretch of recording share it. */
  segment: number;
}

export interface RideInsights {
  speed: InsightSample[];
  /** Smoothed; empty without a usable profile. */
  elevation: InsightSample[];
  /** Metres climbed and metres descended, both positive. */
  ascent: number;
  descent: number;
  hasElevation: boolean;
  /** km/h; null when no speed was measured. */
  maxSpeed: number | null;
}

/** What a track tells about its ride. Takes a moment on long rides: compute it once a track. */
export function* measureInsights(track: readonly TrackPoint[]): SlicedWork<RideInsights> {
  const { speed, altitude } = yield* readSeries(track);
  const measured = withoutUnmeasured(altitude);
  const hasElevation =
    measured.length >= LEAST_ELEVATIONS && measured.some(({ value }) => value !== 0);
  const elevation = hasElevation ? yield* smooth(measured) : [];
  const maxSpeed = speed.reduce<number | null>(
    (highest, { value }) => Math.max(highest ?? 0, value),
    null,
  );
  return { speed, elevation, ...countClimbs(elevation), hasElevation, maxSpeed };
}

export function rideInsights(track: readonly TrackPoint[]): RideInsights {
  return runAtOnce(measureInsights(track));
}

function* readSeries(
  track: readonly TrackPoint[],
): SlicedWork<{ speed: InsightSample[]; altitude: InsightSample[] }> {
  const speed: InsightSample[] = [];
  const altitude: InsightSample[] = [];
  let segment = 0;
  let lastTime = -Infinity;
  for (const { timestamp: time, speed: kmh, alt, segmentStart } of track) {
    if (!Number.isFinite(time) || time <= lastTime) continue;
    if (segmentStart || time - lastTime > RECORDING_BREAK_MS) segment += 1;
    if (Number.isFinite(kmh) && kmh >= 0) speed.push({ time, value: kmh, segment });
    if (Number.isFinite(alt)) altitude.push({ time, value: alt, segment });
    else segment += 1;
    lastTime = time;
    if (speed.length % SLICE_SAMPLES === 0) yield;
  }
  return { speed, altitude };
}

/** Leaves out what wasn't measured. A silence that becomes too long by that begins a segment. */
function withoutUnmeasured(samples: readonly InsightSample[]): readonly InsightSample[] {
  const measured = withoutMissing(samples, ({ value }) => value);
  if (measured === samples) return samples;
  let gaps = 0;
  return measured.map((sample, index) => {
    const previous = measured[index - 1];
    const isSameSegment = previous?.segment === sample.segment;
    if (isSameSegment && sample.time - previous.time > RECORDING_BREAK_MS) gaps += 1;
    return { ...sample, segment: sample.segment + gaps };
  });
}

/** A running median over the neighbours within the segment; it removes single spikes whole. */
function* smooth(samples: readonly InsightSample[]): SlicedWork<InsightSample[]> {
  const smoothed: InsightSample[] = [];
  for (const [index, sample] of samples.entries()) {
    const window: number[] = [];
    const last = Math.min(index + MEDIAN_REACH, samples.length - 1);
    for (let near = Math.max(index - MEDIAN_REACH, 0); near <= last; near += 1) {
      const { value, segment } = samples[near]!;
      if (segment === sample.segment) window.push(value);
    }
    window.sort((a, b) => a - b);
    smoothed.push({ ...sample, value: window[Math.floor(window.length / 2)]! });
    if (index % SLICE_SAMPLES === 0) yield;
  }
  return smoothed;
}

/** Counts only changes of a full step against the last counted level, so slow climbs add up. */
function countClimbs(elevation: readonly InsightSample[]) {
  let ascent = 0;
  let descent = 0;
  let level = elevation[0];
  for (const sample of elevation) {
    const change = sample.value - level!.value;
    if (sample.segment === level!.segment) {
      if (Math.abs(change) < CLIMB_STEP_M) continue;
      if (change > 0) ascent += change;
      else descent -= change;
    }
    level = sample;
  }
  return { ascent, descent };
}
