interface WatchNative {
  purgeOwner(accountId: string): Promise<void>;
}

/** The link to a watch app. Android has none. */
export const watchNative: WatchNative | null = null;

export function startWatchRuntime(): () => void {
  return () => {};
}
