import { useEffect, useState } from 'react';

import { every, steadyTime } from '@/lib/platform/clock';

const TICK_MS = 100;

export type PlaybackRate = 1 | 2 | 4;

const NEXT_RATE: Record<PlaybackRate, PlaybackRate> = { 1: 2, 2: 4, 4: 1 };

export interface Playback {
  /** Milliseconds since the first point. */
  timeMs: number;
  durationMs: number;
  playing: boolean;
  rate: PlaybackRate;
  /** Plays or pauses; at the end it begins anew. */
  toggle: () => void;
  changeRate: () => void;
  /** Stops there and returns the time, which lies within the ride. */
  seek: (timeMs: number) => number;
}

export function usePlayback(durationMs: number): Playback {
  const [timeMs, setTime] = useState(0);
  const [playing, setPlaying] = useState(false);
  const [rate, setRate] = useState<PlaybackRate>(1);

  if (playing && timeMs >= durationMs) setPlaying(false);

  useEffect(() => {
    if (!playing) return undefined;
    let last = steadyTime();
    // A late tick must not slow the ride down, so the clock counts and not the ticks.
    return every(TICK_MS, () => {
      const now = steadyTime();
      const passed = (now - last) * rate;
      last = now;
      setTime((time) => Math.min(durationMs, time + passed));
    });
  }, [playing, rate, durationMs]);

  return {
    timeMs,
    durationMs,
    playing,
    rate,
    toggle: () => {
      if (timeMs >= durationMs) setTime(0);
      setPlaying(!playing);
    },
    changeRate: () => setRate(NEXT_RATE[rate]),
    seek: (wanted) => {
      const time = Math.max(0, Math.min(durationMs, wanted));
      setPlaying(false);
      setTime(time);
      return time;
    },
  };
}
