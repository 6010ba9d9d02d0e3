/*
 * Runs `validateSession` over a table of tracks and compares the whole result, so texts, codes and
 * their order must match exactly. A case names only what differs from a clean 60 s ride; left-out
 * lists are expected to be empty.
 */
import type { TrackPoint } from '@/lib/track/trackPoint';
import { pointAt } from '@/test/trackPoints';

import { validateSession } from './sessionValidation';

/**
 * One point a second from second 0: `ride(20)` ends at second 19, which is why an extra
 * `pointAt(19)` repeats its last fix.
 */
const ride = (seconds: number) => Array.from({ length: seconds }, (_, second) => pointAt(second));

interface Case {
  points: TrackPoint[];
  /**
   * Null is an unknown duration and reaches the validator as it is; only a left-out value becomes
   * 60.
   */
  durationSec?: number | null;
  reasons?: string[];
  codes?: string[];
  warnings?: string[];
}

// In the gap case, second 19 to 26 gives the 7.0 s warning; 26 to 33 is as long but opens a
// segment, so it is silent.
it.each<[string, Case]>([
  ['a sound ride', { points: ride(60) }],
  ['a repeated fix', { points: [...ride(20), pointAt(19)] }],
  [
    'no points',
    {
      points: [],
      reasons: ['Нет GPS-точек'],
      codes: ['no-gps'],
      warnings: ['Слишком мало точных GPS-точек'],
    },
  ],
  [
    'poor accuracy throughout',
    {
      points: ride(40).map((point) => ({ ...point, accuracy: 45 })),
      warnings: ['Слишком мало точных GPS-точек', '40 GPS-точек с низкой точностью GPS (> 30 м)'],
    },
  ],
  [
    'broken points',
    {
      points: [
        ...ride(20),
        pointAt(20, 200, { speed: -1 }),
        pointAt(21, 210, { speed: 151 }),
        pointAt(22, 220, { lat: NaN }),
        pointAt(23, 230, { lat: 91 }),
      ],
      reasons: ['1 GPS-точек с некорректной скоростью', '2 GPS-точек с некорректными координатами'],
      codes: ['invalid-speed', 'invalid-coordinate'],
      warnings: ['1 GPS-точек с нереальной скоростью (> 150 км/ч)'],
    },
  ],
  [
    'times that repeat and run back',
    {
      points: [...ride(20), pointAt(19, 195), pointAt(19, 199), pointAt(5, 200)],
      reasons: ['Разные GPS-координаты с одинаковым временем', 'Нарушен порядок времени GPS-точек'],
      codes: ['duplicate-timestamp', 'non-monotonic-timestamp'],
    },
  ],
  [
    'a gap, a pause and a jump',
    {
      points: [
        ...ride(20),
        pointAt(26, 190),
        pointAt(33, 190, { segmentStart: true }),
        pointAt(34, 1190),
      ],
      warnings: ['Провал GPS: 7.0с', 'Телепортация: 1000м за 1000мс (с учётом погрешности GPS)'],
    },
  ],
  ['a short ride', { points: ride(20), durationSec: 29, warnings: ['Короткая запись (< 30 сек)'] }],
  ['an unknown duration', { points: ride(20), durationSec: null }],
])('judges %s', (_name, { points, durationSec = 60, reasons = [], codes = [], warnings = [] }) => {
  // Validity follows from the reasons alone: a ride with nothing but warnings is still valid.
  expect(validateSession({ durationSec }, points)).toEqual({
    valid: reasons.length === 0,
    reasons,
    reasonCodes: codes,
    warnings,
  });
});
