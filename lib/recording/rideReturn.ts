/*
 * Where a rider was before the ride screen, so that its way back leads there. Kept for each account
 * until the app ends.
 */

const paths = new Map<string, string>();

/** The ride's own screens and those of the sign-in are no place to go back to. */
export function isRideReturnPath(path: string): boolean {
  return (
    path !== '/go' &&
    path !== '/(tabs)/go' &&
    !path.startsWith('/recording/') &&
    !path.startsWith('/(auth)')
  );
}

export function rememberRideReturn(accountId: string, path: string): void {
  if (isRideReturnPath(path)) paths.set(accountId, path);
}

export function rideReturnPath(accountId: string | null | undefined): string | undefined {
  return accountId ? paths.get(accountId) : undefined;
}
