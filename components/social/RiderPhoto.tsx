import { useState } from 'react';
import { Pressable } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { PictureViewer } from '@/components/ui/PictureViewer';
import { OPACITY } from '@/components/ui/tokens';

interface RiderPhotoProps {
  uri: string;
  name: string;
  size?: number;
}

/** A round photo that opens over the whole screen. */
export function RiderPhoto({ uri, name, size = 88 }: RiderPhotoProps) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Открыть фото ${name}`}
        onPress={() => setOpen(true)}
        style={({ pressed }) => pressed && { opacity: OPACITY.pressed }}
      >
        <Avatar uri={uri} name={name} size={size} />
      </Pressable>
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
