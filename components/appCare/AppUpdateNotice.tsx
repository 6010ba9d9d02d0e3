/** Tells the rider about a newer version of the app. It doesn't look for one yet. */
export function AppUpdateNotice() {
  return null;
}
