import { Image } from 'expo-image';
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
  return (
    <Image
      // A new link to the same photo needs no new download.
      source={{ uri, cacheKey: photoKey(uri) }}
      contentFit="cover"
      transition={150}
      accessibilityLabel={accessibilityLabel}
      style={StyleSheet.absoluteFill}
    />
  );
}
