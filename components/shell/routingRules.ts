import type { Href } from 'expo-router';

import type { AccountIdentity } from '@/lib/account/identity';
import type { Profile } from '@/lib/account/profile';
import { needsRiderName } from '@/lib/account/riderIdentity';

export type GuardProfile = Pick<Profile, 'id' | 'name' | 'onboarding_completed'>;

export interface GuardView {
  /** Unresolved until the app knows whether somebody is signed in. */
  identity: AccountIdentity;
  profile: GuardProfile | null;
  phoneConfirmed: boolean;
  /** This rider's own ride is loaded. */
  recording: boolean;
  /** The current route, such as ["(auth)", "login"]. */
  segments: readonly string[];
  /** An event that a link or push wants opened. */
  pendingEvent: string | null;
  /** The pending event that was opened last. */
  openedEvent: string | null;
}

interface GuardDecision {
  /** The route that takes the place of the current one. */
  replaceWith?: Href;
  /** The pending event that this opens. */
  opensEvent?: string;
  /** The last opened event is done with: another link to it opens it again. */
  forgetsOpenedEvent?: boolean;
}

/**
 * Which screen the rider must see: sign-in with a confirmed phone, then onboarding, then a name,
 * then the event that a link named, and from the sign-in screens the events tab.
 */
export function decideRoute(view: GuardView): GuardDecision {
  const { identity, profile, segments, pendingEvent, openedEvent } = view;
  if (identity === undefined) return {};

  const [first, second] = segments;
  const signingIn = first === '(auth)';
  // Without an account the other sign-in screens have nothing to show: only this one is left alone.
  const onLogin = signingIn && second === 'login';
  const onEventOrRace = (first === 'event' || first === 'race') && second === '[id]';
  const forgetsOpenedEvent = pendingEvent === null && !signingIn;
  const goTo = (route: Href, unless: boolean): GuardDecision =>
    unless ? { forgetsOpenedEvent } : { replaceWith: route, forgetsOpenedEvent };

  // First of all, since such an account has no profile here.
  if (identity !== null && !view.phoneConfirmed) return goTo('/(auth)/login', onLogin);
  if (!profile || profile.id !== identity) {
    return goTo('/(auth)/login', onLogin || onEventOrRace);
  }
  if (!profile.onboarding_completed) return goTo('/(auth)/onboarding', second === 'onboarding');
  if (needsRiderName(profile.name) && !view.recording) {
    return goTo('/(auth)/identity', signingIn && second === 'identity');
  }
  if (pendingEvent !== null) {
    if (pendingEvent === openedEvent) return {};
    return { replaceWith: `/event/${pendingEvent}`, opensEvent: pendingEvent };
  }
  return goTo('/(tabs)/events', !signingIn || openedEvent !== null);
}
