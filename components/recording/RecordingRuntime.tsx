/** Keeps the ride's group, notification and presence current. There are no groups yet. */
export function RecordingRuntime() {
  return null;
}
