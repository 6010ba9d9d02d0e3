/*
 * Derives from the dashboard's records what a guide's own screens show: lists, counts, and whether
 * trips may be opened. Nothing is fetched or changed, and the current time comes in as an
 * argument, so equal input gives an equal result.
 */
import { organizingBlockReason, profileStatus } from './profileRules';
import type { GuideDashboard } from './records';
import { isAhead } from './tripRules';

/** What the guide's own side of the dashboard comes to. */
export function guideCabinet(account: string, data: GuideDashboard, now: number) {
  const { profile, trips, invitations } = data;
  const programs = profile?.programs ?? [];
  // The dashboard also holds what the account sent as a rider. Its own applications are dropped
  // here, and below only requests addressed to it as guide are kept.
  const applications = data.applications.filter(({ profile_id: rider }) => rider !== account);
  const requests = data.requests.filter(({ guide_id: guide }) => guide === account);
  const pendingApplications = applications.filter(({ status }) => status === 'pending');
  const newRequests = requests.filter(({ status }) => status === 'requested');
  const pendingInvitations = invitations.filter(({ status }) => status === 'pending');
  // Pending invitations don't add to `waiting`: 2 pending applications and 3 new requests make 5,
  // however many invitations there are.
  return {
    profile,
    programs,
    trips,
    invitations,
    applications,
    requests,
    pendingApplications,
    newRequests,
    pendingInvitations,
    waiting: pendingApplications.length + newRequests.length,
    comingTrips: trips
      .filter((trip) => isAhead(trip, now))
      .sort((a, b) => Date.parse(a.starts_at) - Date.parse(b.starts_at)),
    hasActivity: [programs, trips, requests, applications, pendingInvitations].some(
      (rows) => rows.length > 0,
    ),
    /** Why nothing can be added now. */
    blockReason: organizingBlockReason(profile),
    /** Groups need a route whose price is exact. */
    mayOpenTrip: programs.some(
      ({ published, suspended, data: terms }) => published && !suspended && !terms.price_from,
    ),
    isVisible: !!profile && profileStatus(profile).visible,
  };
}

export type Cabinet = ReturnType<typeof guideCabinet>;
