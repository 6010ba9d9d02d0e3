/** Keeps this device's push token registered for the account. No pushes are received yet. */
export function startPushRegistration(_accountId: string): () => void {
  return () => {};
}

/** Before a sign-out: the server must stop sending this account's pushes to the device. */
export async function revokePushToken(): Promise<void> {
  // No token is registered yet, so there is none to take back.
}
