/*
 * Checks the routing decision as a plain function, without a navigator or stores. Each case
 * changes a few fields of a view that needs no redirect and compares the route that comes out,
 * where undefined means that the rider stays. A separate test covers when the last opened event is
 * forgotten.
 */
import { decideRoute, type GuardView } from './routingRules';

const RIDER = { id: 'rider', name: 'Костя', onboarding_completed: true };
/**
 * The identity is null, which means known to be signed out. Undefined would mean not known yet,
 * and then no decision is made.
 */
const SIGNED_OUT = { identity: null, profile: null, phoneConfirmed: false };
/**
 * The base of all cases. They are spread over it one level deep, so a case that changes the
 * profile must give a whole one.
 */
const READY: GuardView = {
  identity: 'rider',
  profile: RIDER,
  phoneConfirmed: true,
  recording: false,
  segments: ['(tabs)', 'map'],
  pendingEvent: null,
  openedEvent: null,
};
const LOGIN = '/(auth)/login';
/**
 * The cases expect this to count as having no name, in spite of the capitals and the spaces around
 * it.
 */
const NEW_RIDER = { ...RIDER, name: ' РАЙДЕР ' };

describe('the screen that the rider must see', () => {
  const cases: [why: string, view: Partial<GuardView>, replaceWith: string | undefined][] = [
    ['as long as nobody knows who is signed in', { identity: undefined, profile: null }, undefined],
    ['signed out', SIGNED_OUT, LOGIN],
    ['signed out on the login screen', { ...SIGNED_OUT, segments: ['(auth)', 'login'] }, undefined],
    // These two have nothing to show without an account: staying there would be a dead end.
    ['signed out on the name screen', { ...SIGNED_OUT, segments: ['(auth)', 'identity'] }, LOGIN],
    ['signed out in onboarding', { ...SIGNED_OUT, segments: ['(auth)', 'onboarding'] }, LOGIN],
    ['signed out on a shared event', { ...SIGNED_OUT, segments: ['event', '[id]'] }, undefined],
    [
      'signed out in the event editor',
      { ...SIGNED_OUT, segments: ['event', 'edit', '[id]'] },
      LOGIN,
    ],
    ["another account's profile", { profile: { ...RIDER, id: 'other' } }, LOGIN],
    ['phone not confirmed', { phoneConfirmed: false }, LOGIN],
    [
      'phone not confirmed, on a shared event',
      { phoneConfirmed: false, profile: null, segments: ['event', '[id]'] },
      LOGIN,
    ],
    [
      'phone not confirmed, in onboarding',
      { phoneConfirmed: false, segments: ['(auth)', 'onboarding'] },
      LOGIN,
    ],
    [
      'not onboarded, also without a name',
      { profile: { ...NEW_RIDER, onboarding_completed: false } },
      '/(auth)/onboarding',
    ],
    ['without a name', { profile: NEW_RIDER }, '/(auth)/identity'],
    ['without a name, during a ride', { profile: NEW_RIDER, recording: true }, undefined],
    ['ready, on the login screen', { segments: ['(auth)', 'login'] }, '/(tabs)/events'],
    ['ready, anywhere else', {}, undefined],
    ['ready, with a link to an event', { pendingEvent: 'e1' }, '/event/e1'],
    [
      'a link comes before the events tab',
      { pendingEvent: 'e1', segments: ['(auth)', 'login'] },
      '/event/e1',
    ],
    ['the same link again', { pendingEvent: 'e1', openedEvent: 'e1' }, undefined],
    [
      'while an event is being opened from the login screen',
      { openedEvent: 'e1', segments: ['(auth)', 'login'] },
      undefined,
    ],
  ];
  it.each(cases)('%s', (_why, view, replaceWith) => {
    expect(decideRoute({ ...READY, ...view }).replaceWith).toBe(replaceWith);
  });

  it('opens an event a second time only after the first is done with', () => {
    const open = { ...READY, openedEvent: 'e1' };
    // The link is still pending here, so the decision is an empty object and the field is
    // undefined, not false.
    expect(decideRoute({ ...open, pendingEvent: 'e1' }).forgetsOpenedEvent).toBeFalsy();
    // Nothing is pending and the rider is outside the sign-in screens, so the same link may open
    // the event again.
    expect(decideRoute(open).forgetsOpenedEvent).toBe(true);
    // On a sign-in screen the opened event is kept, since the move to it may still be under way.
    expect(decideRoute({ ...open, segments: ['(auth)', 'login'] }).forgetsOpenedEvent).toBe(false);
  });
});
