/*
 * Runs rideStanding over a table of cases. Each case overrides only what matters to it in a
 * published open ride, in what is known of an outsider, or in the moment of asking, so a row shows
 * which single fact tips the answer.
 */
import type { SocialEvent } from './event';
import { rideStanding, type RideStanding } from './rideStanding';

/** From 10:00 to 14:00 in Moscow; the day is over at 21:00 UTC. */
const RIDE = {
  kind: 'ride',
  status: 'published',
  audience: 'everyone',
  starts_at: '2027-06-12T07:00:00Z',
  duration_minutes: 240,
  timezone: 'Europe/Moscow',
} as SocialEvent;
/**
 * Everything has loaded and nothing has failed here: a null invitation means that there is none,
 * while undefined would mean that it is still loading.
 */
const OUTSIDER = {
  isInCompany: false,
  participationFailed: false,
  attendance: { closed: false },
  invitation: null,
  detailsFailed: false,
};

interface Case {
  event?: Partial<SocialEvent>;
  known?: Partial<Parameters<typeof rideStanding>[1]>;
  at?: string;
}

// The ride itself runs until 11:00 UTC, yet joining stays possible until midnight in Moscow: 20:59
// UTC still gives 'welcome' and 21:00 gives 'ended'.
test.each<[string, Case, RideStanding]>([
  ['anybody may join an open outing', {}, 'welcome'],
  ['also when the invitation was declined', { known: { invitation: 'declined' } }, 'welcome'],
  ['and until its day is over', { at: '2027-06-12T20:59:00Z' }, 'welcome'],
  ['but not later', { at: '2027-06-12T21:00:00Z' }, 'ended'],
  ['nor when it is called off', { event: { status: 'cancelled' } }, 'cancelled'],
  ['nor when the server has closed it', { known: { attendance: { closed: true } } }, 'closed'],
  [
    'an invitation holds although others can’t join',
    { known: { attendance: { closed: true }, invitation: 'pending' } },
    'invited',
  ],
  ['a closed outing needs an invitation', { event: { audience: 'invite' } }, 'uninvited'],
  [
    'one that is accepted',
    { event: { audience: 'invite' }, known: { invitation: 'accepted' } },
    'welcome',
  ],
  [
    'not one that was declined',
    { event: { audience: 'invite' }, known: { invitation: 'declined' } },
    'declined',
  ],
  [
    'not one that was taken back',
    { event: { audience: 'invite' }, known: { invitation: 'revoked' } },
    'uninvited',
  ],
  ['nothing is offered before all is known', { known: { invitation: undefined } }, 'checking'],
  ['nor when that can’t be known', { known: { detailsFailed: true } }, 'uncertain'],
  [
    'the company needs none of that',
    { known: { isInCompany: true, detailsFailed: true } },
    'company',
  ],
  [
    'a failure hides what only the company may see',
    { known: { isInCompany: true, participationFailed: true } },
    'unknown',
  ],
])('%s', (_, { event, known, at = '2027-06-10T12:00:00Z' }, standing) => {
  // The spread also copies a key that is explicitly undefined, which is how the 'checking' case
  // replaces the null invitation with one that is still loading.
  expect(rideStanding({ ...RIDE, ...event }, { ...OUTSIDER, ...known }, Date.parse(at))).toBe(
    standing,
  );
});
