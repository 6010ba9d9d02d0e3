/*
 * Shows a rider's avatar as a button that opens the same picture in a full-screen viewer titled
 * with the name. Whether it is open is local state, so a caller that swaps the photo can give a
 * new key to start closed.
 */
import { useState } from 'react';

import { Avatar } from '@/components/ui/Avatar';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { PictureViewer } from '@/components/ui/PictureViewer';
import { Tap } from '@/components/ui/Tap';

interface RiderPhotoProps {
  uri: string;
  name: string;
  size?: number;
}

/** A round photo that opens over the whole screen. */
export function RiderPhoto({ uri, name, size = 88 }: RiderPhotoProps) {
  const [open, setOpen] = useState(false);
  // The presence wrapper stays mounted while the viewer inside comes and goes.
  return (
    <>
      <Tap accessibilityLabel={`Открыть фото ${name}`} onPress={() => setOpen(true)}>
        <Avatar uri={uri} name={name} size={size} />
      </Tap>
      <OverlayPresence>
        {open ? (
          <PictureViewer
            title={name}
            pictures={[{ key: uri, source: uri, label: `Фото ${name}` }]}
            onClose={() => setOpen(false)}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}
