import { DEFAULT_TIMEZONE, eventLocalParts } from '@/lib/events/eventZone';

import type { GuideRequest } from './records';

export const isOpenRequest = ({ status }: Pick<GuideRequest, 'status'>) =>
  status === 'requested' || status === 'offered';

export function isOfferExpired({ status, offer }: GuideRequest, now: number): boolean {
  return status === 'offered' && !!offer && Date.parse(offer.expires_at) <= now;
}

/** The day on which the offered trip starts, by the clocks there. */
export function offeredDay({ offer }: GuideRequest): string {
  if (!offer) return '';
  return eventLocalParts(offer.data.starts_at, offer.data.timezone || DEFAULT_TIMEZONE).date;
}

/** None of the days that the rider has asked for. */
export function isOtherDay(request: GuideRequest): boolean {
  const { requested_dates: wanted = [] } = request.data;
  const day = offeredDay(request);
  return day !== '' && wanted.length > 0 && !wanted.includes(day);
}
