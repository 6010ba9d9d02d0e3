import { takeTurns } from '@/lib/platform/turns';

/**
 * Who overtakes whom. Sign-in work remembers `signIn`, checks of the session and of the profile
 * remember `reconcile`. Work that finds its number changed after a wait writes nothing more.
 */
export const authRuns = { signIn: 0, reconcile: 0, signingOut: false };

/** Session switches and sign-outs never mix. */
export const mutateAuth = takeTurns();
/** A deletion that was asked for after a save also lands after it. */
export const mutateCache = takeTurns();
