/*
 * Offers sharing for a finished ride of its owner and opens the editor in a modal. `isShown`
 * decides what is drawn, while the editor asks the `isOpen` ref, which gives the present value
 * even to work begun in an earlier render.
 */
import { useEffect, useRef, useState } from 'react';

import { Button } from '@/components/ui/Button';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { MAP_MODAL_ORIENTATIONS } from '@/lib/map/mapLayout';

import { RideShareEditor, type SharedRide } from './RideShareEditor';

/** For a finished ride of the signed-in rider. Each opening of its editor starts afresh. */
export function ShareRideButton(ride: SharedRide) {
  const [isShown, setShown] = useState(false);
  /** Closed at once, while the editor still slides out. */
  const isOpen = useRef(false);
  useEffect(
    () => () => {
      // Unmounting counts as closing, so work still under way finds `isOpen()` false.
      isOpen.current = false;
    },
    [],
  );
  // Stands after the hooks, as React needs the same hooks in every render.
  if (!ride.session.finishedAt || ride.session.ownerId !== ride.ownerId) return null;

  const close = () => {
    isOpen.current = false;
    setShown(false);
  };
  return (
    <>
      <Button
        kind="secondary"
        icon="share"
        title="Поделиться"
        onPress={() => {
          isOpen.current = true;
          setShown(true);
        }}
      />
      <OverlayPresence>
        {isShown ? (
          <OverlayModal
            label="Поделиться заездом"
            onRequestClose={close}
            supportedOrientations={[...MAP_MODAL_ORIENTATIONS]}
          >
            <RideShareEditor {...ride} isOpen={() => isOpen.current} onClose={close} />
          </OverlayModal>
        ) : null}
      </OverlayPresence>
    </>
  );
}
