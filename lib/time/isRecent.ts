import { wallTime } from '@/lib/platform/clock';

/**
 * Whether less than `ms` have gone by since the phone noted the moment. One in the future was noted
 * before somebody set the phone's clock back: nobody knows how long ago.
 */
export function isRecent(notedAt: number, ms: number): boolean {
  const age = wallTime() - notedAt;
  return age >= 0 && age < ms;
}
