/*
 * Checks how the style, the follow flag and the camera are remembered for an account and its
 * rides. The store lives as long as the module and isn't emptied between tests, so each test uses
 * an account name of its own.
 */
import type { MapStyleKey } from '@/lib/map/mapStyles';

import { openRideView, saveRideCamera, saveRideChoice, type RideCamera } from './mapPreferences';

const forest: RideCamera = { centerCoordinate: [56.9, 57.4], zoomLevel: 14, heading: 40, pitch: 0 };
const town: RideCamera = { ...forest, centerCoordinate: [56.97, 57.43] };

const choose = (account: string, ride: string | null, style: MapStyleKey, follow: boolean) =>
  saveRideChoice(account, ride, { ...openRideView(account, ride), style, follow });

test('the first map of an account follows the device from near by, tilted', () => {
  expect(openRideView('anna', null)).toEqual({
    style: '3d',
    follow: true,
    camera: { zoomLevel: 17.5, pitch: 45 },
  });
  expect(openRideView('anna', 'ride', [37, 55]).camera.centerCoordinate).toEqual([37, 55]);
});

test('a ride opens in the style and at the place of the ride tab, and later as it was left', () => {
  choose('boris', null, 'offroad', true);
  // Choosing a style on the tab records no last camera, so the ride gets the default zoom and the
  // flat pitch of its style.
  expect(openRideView('boris', 'ride').camera).toMatchObject({ zoomLevel: 17.5, pitch: 0 });

  saveRideCamera('boris', null, { follow: true, camera: town });
  // The tab's last camera wins over the given start, which serves only when no centre is saved.
  expect(openRideView('boris', 'ride', [37, 55])).toEqual({
    style: 'offroad',
    follow: true,
    camera: town,
  });

  saveRideCamera('boris', 'ride', { follow: false, camera: forest });
  saveRideCamera('boris', null, { follow: true, camera: town });
  // A ride with a view of its own ignores later moves on the tab; a new ride takes them over.
  expect(openRideView('boris', 'ride')).toMatchObject({ follow: false, camera: forest });
  expect(openRideView('boris', 'next ride')).toMatchObject({ follow: true, camera: town });
});

test('a choice keeps the camera as it was last seen', () => {
  saveRideCamera('vera', 'ride', { follow: false, camera: forest });
  choose('vera', 'ride', 'satellite', true);
  expect(openRideView('vera', 'ride')).toEqual({
    style: 'satellite',
    follow: true,
    camera: forest,
  });
});
