/*
 * Shows the photos of a support chat in three places: stored ones in messages, ones still on the
 * device, and one at full size. A stored photo first has to get its source for the owner and the
 * attachment, and only then can it be drawn or opened. Its onOpen hands that same source to the
 * caller, who passes it on to FullPhoto.
 */
import { Image, type ImageSource } from 'expo-image';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { PictureViewer } from '@/components/ui/PictureViewer';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, TARGET, TYPE } from '@/components/ui/tokens';
import { useFileAddress } from '@/components/ui/useFileAddress';
import { COLORS } from '@/lib/config/palette';
import { useRetryOnline } from '@/lib/platform/networkReturn';
import { supportPhotoSource } from '@/lib/support/supportApi';

interface SupportPhotoProps {
  owner: string;
  /** Of the attachment. */
  id: string;
}

/** A photo in a message. Only its rider may load it, so it comes with their token and isn't cached. */
export function ProtectedPhoto({
  owner,
  id,
  onOpen,
}: SupportPhotoProps & { onOpen: (source: ImageSource) => void }) {
  // Counts the retries. Its value isn't shown; being a dependency of the effect, it makes the
  // effect run again for the same owner and id.
  const [attempt, setAttempt] = useState(0);
  // Null while the source is on its way, 'failed' when either asking for it or drawing the image
  // went wrong, otherwise the source.
  const [source, setSource] = useState<ImageSource | 'failed' | null>(null);
  useEffect(() => {
    // Cleared at unmount and before the next run, so a late answer for a former photo or attempt
    // can't replace the newer one.
    let isWanted = true;
    supportPhotoSource(owner, id).then(
      (next) => isWanted && setSource(next),
      () => isWanted && setSource('failed'),
    );
    return () => {
      isWanted = false;
    };
  }, [owner, id, attempt]);

  const retry = () => {
    // Takes the row for retrying away at once and brings the spinner back; the new attempt then
    // asks for a fresh source, also after an image error.
    setSource(null);
    setAttempt(attempt + 1);
  };
  // Armed only in the failed state, so a photo that is loading or shown isn't started over when
  // the network returns.
  useRetryOnline(source === 'failed', retry);
  if (source === 'failed') {
    return (
      <Tap onPress={retry} style={sheet.retry}>
        <Text style={TYPE.body}>Фото не загрузилось · Повторить</Text>
      </Tap>
    );
  }
  // The spinner stays mounted and the image is laid over it. The frame can't be pressed before
  // there is a source to open.
  return (
    <Tap
      accessibilityLabel="Открыть фото"
      disabled={!source}
      onPress={() => source && onOpen(source)}
      style={({ pressed }) => [sheet.frame, pressed && { opacity: OPACITY.pressed }]}
    >
      <ActivityIndicator color={COLORS.accent} style={sheet.waiting} />
      {source ? (
        <Image
          source={source}
          cachePolicy="none"
          contentFit="contain"
          accessibilityLabel=""
          onError={() => setSource('failed')}
          style={StyleSheet.absoluteFill}
        />
      ) : null}
    </Tap>
  );
}

/** A photo that is still on this device. */
export function StagedPhoto({ uri, small = false }: { uri: string; small?: boolean }) {
  // The picture is left out while there is no address, but the view keeps its size, so the layout
  // doesn't jump.
  const address = useFileAddress(uri);
  return (
    <View style={small ? sheet.thumbnail : sheet.frame}>
      {address ? (
        <Image
          source={address}
          contentFit={small ? 'cover' : 'contain'}
          accessibilityLabel={small ? '' : 'Фото из переписки с поддержкой'}
          style={StyleSheet.absoluteFill}
        />
      ) : null}
    </View>
  );
}

/**
 * The viewer takes a list, so the single photo goes in as a list of one with a fixed key.
 */
export function FullPhoto({ source, onClose }: { source: ImageSource; onClose: () => void }) {
  return (
    <PictureViewer
      title="Фото"
      pictures={[{ key: 'photo', source, label: 'Фото из переписки с поддержкой' }]}
      onClose={onClose}
    />
  );
}

const sheet = StyleSheet.create({
  frame: {
    width: 230,
    maxWidth: '100%',
    height: 190,
    borderRadius: RADIUS.small,
    overflow: 'hidden',
  },
  waiting: { flex: 1 },
  thumbnail: { width: 44, height: 44, borderRadius: RADIUS.small, overflow: 'hidden' },
  retry: { minHeight: TARGET.least, justifyContent: 'center' },
});
