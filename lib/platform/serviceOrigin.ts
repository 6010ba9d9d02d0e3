/** A phone on the cable reaches the local backend through `adb reverse tcp:8080 tcp:8080`. */
export function defaultServiceOrigin(): string {
  return 'http://localhost:8080';
}
