/** On the phone alerts are the system's own; the browser's twin draws them. */
export function AlertHost() {
  return null;
}
