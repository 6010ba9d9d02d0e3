import type { ClubDirectoryRow, ClubRole, ClubSnapshot } from './clubApi';
import type { ClubInput } from './clubInput';

/* How clubs are described, wherever one is shown. */

export const CLUB_ROLES: Record<ClubRole, string> = {
  owner: 'Владелец',
  admin: 'Администратор',
  member: 'Участник',
};

export const CLUB_DISCIPLINES: Record<ClubInput['discipline'], string> = {
  enduro: 'Эндуро',
  mx: 'Мотокросс',
  both: 'Эндуро и мотокросс',
};

export function clubPlace({
  location,
  city,
}: Pick<ClubSnapshot | ClubDirectoryRow, 'location' | 'city'>): string {
  return location?.label || city || 'Город не указан';
}

const shorten = (count: number, unit: number) => String(Math.floor(count / (unit / 10)) / 10);

/** A number of members that fits into a badge. */
export function compactMemberCount(count: number): string {
  if (count < 1000) return String(count);
  return count < 1_000_000 ? `${shorten(count, 1000)} тыс.` : `${shorten(count, 1_000_000)} млн`;
}
