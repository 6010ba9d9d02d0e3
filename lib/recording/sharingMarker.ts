import { getSocialAuthIdentity, subscribeSocialAuthIdentity } from '@/lib/account/identity';

/*
 * With which group this device shares its position. Memory only: after a restart the rider is
 * hidden until they say otherwise.
 */

interface Marker {
  accountId: string;
  groupId: string;
}

let marker: Marker | null = null;
/** Grows with every wish to share, hide, leave or close: only the latest one's answer counts. */
let serial = 0;

export function isSharingLocally(groupId?: string): boolean {
  return (
    marker !== null &&
    marker.accountId === getSocialAuthIdentity() &&
    (groupId === undefined || marker.groupId === groupId)
  );
}

export const sharingSerial = () => serial;

/** A new wish about sharing; the returned test tells whether it is still the latest. */
export function beginSharingChange(): () => boolean {
  serial += 1;
  const own = serial;
  return () => serial === own;
}

export function markSharing(next: Marker | null): void {
  marker = next;
}

export const sharingMarker = () => marker;

subscribeSocialAuthIdentity(() => {
  marker = null;
  serial += 1;
});
