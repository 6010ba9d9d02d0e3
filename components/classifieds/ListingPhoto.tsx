import { Image } from 'expo-image';
import { useState } from 'react';
import { StyleSheet } from 'react-native';

import { useFileAddress } from '@/components/ui/useFileAddress';
import { photoKey } from '@/lib/classifieds/listing';

interface ListingPhotoProps {
  photo: string;
  accessibilityLabel?: string;
}

/** Fills its frame with a photo, wherever it is. The frame has its size before. */
export function ListingPhoto({ photo, ...props }: ListingPhotoProps) {
  return photo.startsWith('file:') ? (
    <LocalPhoto photo={photo} {...props} />
  ) : (
    <Picture uri={photo} {...props} />
  );
}

function LocalPhoto({ photo, ...props }: ListingPhotoProps) {
  const address = useFileAddress(photo);
  return address ? <Picture uri={address} {...props} /> : null;
}

function Picture({ uri, accessibilityLabel }: { uri: string; accessibilityLabel?: string }) {
  const [link, setLink] = useState(uri);
  const [hasFailed, setFailed] = useState(false);
  const key = photoKey(uri);
  // Each answer of the server brings a new link. With it a photo on show would only fade in again.
  if (link !== uri && (hasFailed || photoKey(link) !== key)) {
    setLink(uri);
    setFailed(false);
  }
  return (
    <Image
      // A new link to the same photo needs no new download.
      source={{ uri: link, cacheKey: key }}
      onError={() => setFailed(true)}
      contentFit="cover"
      transition={150}
      accessibilityLabel={accessibilityLabel}
      style={StyleSheet.absoluteFill}
    />
  );
}
