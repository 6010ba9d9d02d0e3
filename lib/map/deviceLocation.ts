/** The app watches no track geofences any more, and no installed build has left any behind. */
export function retireMxGeofencing(): void {}
