import { Image } from 'expo-image';
import { useState } from 'react';
import { StyleSheet } from 'react-native';

import { useFileAddress } from '@/components/ui/useFileAddress';
import { photoKey } from '@/lib/classifieds/listing';

/** Fills its frame with a photo, wherever it is. The frame has its size before, and its name. */
export function ListingPhoto({ photo }: { photo: string }) {
  return photo.startsWith('file:') ? <LocalPhoto photo={photo} /> : <Picture uri={photo} />;
}

function LocalPhoto({ photo }: { photo: string }) {
  const address = useFileAddress(photo);
  return address ? <Picture uri={address} /> : null;
}

function Picture({ uri }: { uri: string }) {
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
      accessibilityLabel=""
      style={StyleSheet.absoluteFill}
    />
  );
}
