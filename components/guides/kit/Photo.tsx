/*
 * Loads a photo in two steps: `photoUrl` turns the path into a link, then `Image` loads that link.
 * `Photo` holds the attempt count and remounts `Picture` by key for a new viewer, path or attempt,
 * so link, phase and ratio start afresh. A failure in either step leads to the `error` phase,
 * where a retry comes from the button or through `useRetryOnline`.
 */
import { Image } from 'expo-image';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { RADIUS, TYPE } from '@/components/ui/tokens';
import { getSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { photoUrl } from '@/lib/guides/api';
import { useRetryOnline } from '@/lib/platform/networkReturn';

interface PhotoProps {
  /** In the bucket of guides' photos. */
  path: string;
  label?: string;
  /** One of several side by side. */
  compact?: boolean;
  /** Fills its frame instead of being seen whole. */
  cover?: boolean;
}

/**
 * Shapes the frame until the real size is known, and for good with `compact` or `cover`.
 */
const USUAL_RATIO = 4 / 3;

/** One photo of a guide or route. */
export function Photo(props: PhotoProps) {
  const [attempt, setAttempt] = useState(0);
  // Part of the cache key too, so a picture cached for one identity isn't reused for another. The
  // attempt is left out of the cache key: a retry remounts the picture under the same one.
  const viewer = `${useSocialAuthIdentity()}:${getSocialAuthEpoch()}`;
  return (
    <Picture
      key={`${viewer}:${props.path}:${attempt}`}
      {...props}
      cacheKey={`guide-photo:${viewer}:${props.path}`}
      isRetry={attempt > 0}
      onRetry={() => setAttempt(attempt + 1)}
    />
  );
}

interface PictureProps extends PhotoProps {
  cacheKey: string;
  /**
   * True from the second attempt on, and passed to `photoUrl` with the path.
   */
  isRetry: boolean;
  onRetry: () => void;
}

function Picture({
  path,
  label = 'Фото гида или маршрута',
  compact = false,
  cover = false,
  cacheKey,
  isRetry,
  onRetry,
}: PictureProps) {
  const [uri, setUri] = useState<string>();
  const [phase, setPhase] = useState<'loading' | 'ready' | 'error'>('loading');
  const [ratio, setRatio] = useState(USUAL_RATIO);
  useEffect(() => {
    // Cleared on cleanup, so an answer that comes after unmounting or for an earlier path is
    // dropped.
    let isWanted = true;
    photoUrl(path, isRetry).then(
      (link) => isWanted && setUri(link),
      () => isWanted && setPhase('error'),
    );
    return () => {
      isWanted = false;
    };
  }, [path, isRetry]);
  useRetryOnline(phase === 'error', onRetry);
  return (
    <View
      style={[sheet.frame, { aspectRatio: compact || cover ? USUAL_RATIO : Math.max(1, ratio) }]}
    >
      {uri ? (
        <Image
          source={{ uri, cacheKey }}
          recyclingKey={cacheKey}
          cachePolicy="memory"
          contentFit={cover ? 'cover' : 'contain'}
          accessibilityLabel={label}
          onLoad={({ source: { width, height } }) => {
            // A size of zero gives no usable ratio, so the usual one stays. A photo of 1600 × 900
            // gets a frame of about 1.78. One of 900 × 1600 gives 0.56, which `Math.max` lifts to
            // 1, so a portrait is fitted whole into a square.
            if (width > 0 && height > 0) setRatio(width / height);
            setPhase('ready');
          }}
          onError={() => setPhase('error')}
          style={StyleSheet.absoluteFill}
        />
      ) : null}
      {phase === 'loading' ? (
        <ActivityIndicator color={COLORS.accent} accessibilityLabel="Загрузка фотографии" />
      ) : null}
      {phase === 'error' ? (
        <>
          <Text style={TYPE.caption}>Фото не загрузилось</Text>
          <Action title="Повторить" onPress={onRetry} />
        </>
      ) : null}
    </View>
  );
}

/**
 * `overflow` cuts the image, which fills the frame absolutely, to the rounded corners.
 */
const sheet = StyleSheet.create({
  frame: {
    width: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
    overflow: 'hidden',
  },
});
