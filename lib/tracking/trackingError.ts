/** A message for the rider, with a code by which the journal knows the cause. */
export class TrackingError extends Error {
  constructor(
    readonly code:
      | 'LOCATION_SERVICES_DISABLED'
      | 'FOREGROUND_START_NOT_ALLOWED'
      | 'FOREGROUND_SERVICE_NOT_RUNNING',
    message: string,
  ) {
    super(message);
  }
}
