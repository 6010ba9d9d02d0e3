import { useEffect, useRef, useState } from 'react';

import { Button } from '@/components/ui/Button';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { useAuthStore } from '@/lib/signIn/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import type { LocalSession } from '@/lib/db/localSession';
import type { RideSpeeds } from '@/lib/history/rideFigures';
import { MAP_MODAL_ORIENTATIONS } from '@/lib/map/mapLayout';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { RideShareEditor } from './RideShareEditor';

interface ShareRideButtonProps {
  session: LocalSession;
  points: readonly TrackPoint[];
  speeds: RideSpeeds;
}

/** For a finished ride of the signed-in rider. Each opening of its editor starts afresh. */
export function ShareRideButton({ session, points, speeds }: ShareRideButtonProps) {
  const identity = useSocialAuthIdentity();
  const profile = useAuthStore((auth) => auth.profile);
  const motorcycle = useAuthStore((auth) =>
    auth.motorcycles.find(
      ({ id, profile_id: owner }) => id === session.motorcycleId && owner === session.ownerId,
    ),
  );
  const [account, setAccount] = useState<AccountGuard | null>(null);
  /** Closed at once, while the editor still slides out. */
  const isOpen = useRef(false);
  useEffect(
    () => () => {
      isOpen.current = false;
    },
    [],
  );
  if (!session.finishedAt || !session.ownerId || session.ownerId !== identity) return null;

  const close = () => {
    isOpen.current = false;
    setAccount(null);
  };
  return (
    <>
      <Button
        kind="secondary"
        icon="share"
        title="Поделиться"
        onPress={() => {
          isOpen.current = true;
          setAccount(captureAccount(identity));
        }}
      />
      <OverlayPresence>
        {account ? (
          <OverlayModal onRequestClose={close} supportedOrientations={[...MAP_MODAL_ORIENTATIONS]}>
            <RideShareEditor
              session={session}
              points={points}
              riderName={(profile?.id === identity && profile.name) || 'Райдер'}
              motorcycle={motorcycle && `${motorcycle.brand} ${motorcycle.model}`}
              speeds={speeds}
              isCurrent={() => isOpen.current && account.isCurrent()}
              onClose={close}
            />
          </OverlayModal>
        ) : null}
      </OverlayPresence>
    </>
  );
}
