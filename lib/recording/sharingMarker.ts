import { create } from 'zustand';

import { getSocialAuthIdentity, subscribeSocialAuthIdentity } from '@/lib/account/identity';

/*
 * With which group this device shares its position. Memory only: after a restart the rider is
 * hidden until they say otherwise.
 */

interface Marker {
  accountId: string;
  groupId: string;
}

const useMarker = create<{ marker: Marker | null }>()(() => ({ marker: null }));
/** Grows with every wish to share, hide, leave or close: only the latest one's answer counts. */
let serial = 0;

export const sharingMarker = () => useMarker.getState().marker;

export function isSharingLocally(groupId?: string): boolean {
  const marker = sharingMarker();
  return (
    marker !== null &&
    marker.accountId === getSocialAuthIdentity() &&
    (groupId === undefined || marker.groupId === groupId)
  );
}

/** The same for screens. */
export const useIsSharing = (groupId: string): boolean =>
  useMarker(() => isSharingLocally(groupId));

export const sharingSerial = () => serial;

/** A new wish about sharing; the returned test tells whether it is still the latest. */
export function beginSharingChange(): () => boolean {
  serial += 1;
  const own = serial;
  return () => serial === own;
}

export function markSharing(marker: Marker | null): void {
  useMarker.setState({ marker });
}

subscribeSocialAuthIdentity(() => {
  markSharing(null);
  serial += 1;
});
