import { Image } from 'expo-image';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';

import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { PictureViewer } from '@/components/ui/PictureViewer';
import { Tap } from '@/components/ui/Tap';
import { COLORS } from '@/lib/config/palette';
import type { MessageAttachment } from '@/lib/messaging/messengerMessage';

import { media } from './mediaStyles';
import { Unavailable } from './Unavailable';
import { useMediaAddress } from './useMediaAddress';

export function PhotoAttachment({ attachment }: { attachment: MessageAttachment }) {
  const { address, failed, fail, retry } = useMediaAddress(attachment.object_key);
  const [isOpen, setIsOpen] = useState(false);
  if (failed) return <Unavailable style={media.photo} onRetry={retry} />;
  // The address is another one each time, the photo isn't.
  const source = address ? { uri: address, cacheKey: attachment.id } : null;
  return (
    <>
      <Tap
        accessibilityLabel="Открыть фотографию"
        disabled={!source}
        onPress={() => setIsOpen(true)}
        style={() => media.photo}
      >
        {source ? (
          <Image
            source={source}
            contentFit="cover"
            cachePolicy="memory"
            transition={120}
            accessibilityLabel=""
            onError={fail}
            style={StyleSheet.absoluteFill}
          />
        ) : (
          <ActivityIndicator color={COLORS.accent} />
        )}
      </Tap>
      <OverlayPresence>
        {isOpen && source ? (
          <PictureViewer
            title="Фото"
            pictures={[{ key: attachment.id, source, label: 'Фото из переписки' }]}
            onClose={() => setIsOpen(false)}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}
