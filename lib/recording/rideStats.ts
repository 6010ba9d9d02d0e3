/** "1:02:05", or "2:05" below an hour. */
export function formatRideTime(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor(whole / 60) % 60;
  const rest = String(whole % 60).padStart(2, '0');
  return hours > 0 ? `${hours}:${String(minutes).padStart(2, '0')}:${rest}` : `${minutes}:${rest}`;
}

/** "12.34": kilometres of the running ride, without their unit. */
export function formatRideKilometres(metres: number): string {
  return (metres / 1000).toFixed(2);
}

export interface RideFigures {
  /** Seconds of active recording. */
  elapsed: number;
  /** Seconds since the start, pauses included. */
  total: number;
  /** Metres. */
  distance: number;
  /** km/h. */
  maxSpeed: number;
  /** Metres climbed. */
  elevation: number;
  /** Metres; null without a fresh fix. */
  accuracy: number | null;
}

export interface RideStat {
  label: string;
  value: string;
}

export function rideStats(ride: RideFigures): RideStat[] {
  const { elapsed, total, distance, maxSpeed, elevation, accuracy } = ride;
  return [
    // The wall clock can lag behind the ride's own.
    { label: 'Время с начала', value: formatRideTime(Math.max(elapsed, total)) },
    { label: 'На паузах', value: formatRideTime(total - elapsed) },
    {
      label: 'Средняя, км/ч',
      value: elapsed > 0 ? ((distance / elapsed) * 3.6).toFixed(1) : '—',
    },
    { label: 'Макс., км/ч', value: String(Math.round(maxSpeed)) },
    { label: 'Подъём, м', value: `≈${Math.round(elevation)}` },
    { label: 'Точность GPS, м', value: accuracy === null ? '—' : `±${Math.round(accuracy)}` },
  ];
}
