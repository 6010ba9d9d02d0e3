import { useEffect, useRef, useState, type Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';

import { SPACE } from './tokens';
import { ViewerPhoto } from './ViewerPhoto';
import type { ViewerPicture, ZoomHandle } from './viewerPicture';
import { ZoomView } from './ZoomView';

/** A pull sideways that brings the neighbour, in points; a narrow view needs a quarter of itself. */
const PULL = 52;
/** A fling downwards that closes the photo, in points per second. */
const FLING = 1000;
const SETTLE_MS = 150;

interface FullscreenPhotoProps {
  /** The photo that is looked at. */
  ref: Ref<ZoomHandle>;
  photos: readonly ViewerPicture[];
  index: number;
  /** Of the view. With another size, after the phone was turned, make it anew. */
  width: number;
  height: number;
  zoomed: boolean;
  onSelect: (index: number) => void;
  onZoom: (scale: number) => void;
  onClose: () => void;
}

/** One photo, with its neighbours beside it: a pull beyond its edge brings them. */
export function FullscreenPhoto({
  ref,
  photos,
  index,
  width,
  height,
  zoomed,
  onSelect,
  onZoom,
  onClose,
}: FullscreenPhotoProps) {
  const pulled = useRef(0);
  const position = useSharedValue(index);
  const pull = useSharedValue(0);
  const step = width + SPACE.l;

  useEffect(() => {
    position.set(withTiming(index, { duration: SETTLE_MS }));
  }, [index, position]);

  const release = (velocity: { x: number; y: number }) => {
    const distance = pulled.current;
    pulled.current = 0;
    pull.set(withTiming(0, { duration: SETTLE_MS }));
    const isFar = Math.abs(distance) >= (zoomed ? width / 3 : Math.min(PULL, width / 4));
    const next = index - Math.sign(distance);
    if (isFar && next in photos) onSelect(next);
    else if (!zoomed && velocity.y > FLING && velocity.y > 2 * Math.abs(velocity.x)) onClose();
  };

  const glide = useAnimatedStyle(() => ({
    transform: [{ translateX: pull.get() - position.get() * step }],
  }));
  return (
    <GestureHandlerRootView style={[sheet.window, { width, height }]}>
      <Animated.View style={[StyleSheet.absoluteFill, glide]}>
        {photos.map((photo, place) =>
          Math.abs(place - index) > 1 ? null : (
            <View key={photo.key} style={[sheet.page, { left: place * step, width }]}>
              <Page
                ref={place === index ? ref : undefined}
                active={place === index}
                photo={photo}
                onZoom={onZoom}
                onPull={(x) => {
                  // Nothing follows beyond the first and the last one.
                  pulled.current = index - Math.sign(x) in photos ? x : 0;
                  pull.set(pulled.current);
                }}
                onRelease={release}
              />
            </View>
          ),
        )}
      </Animated.View>
    </GestureHandlerRootView>
  );
}

interface PageProps {
  ref?: Ref<ZoomHandle>;
  active: boolean;
  photo: ViewerPicture;
  onZoom: (scale: number) => void;
  onPull: (x: number) => void;
  onRelease: (velocity: { x: number; y: number }) => void;
}

function Page({ photo, ...zoom }: PageProps) {
  const [aspect, setAspect] = useState(photo.aspect);
  return (
    <ZoomView {...zoom} aspect={aspect}>
      {'content' in photo ? (
        photo.content
      ) : (
        <ViewerPhoto source={photo.source} label={photo.label} onAspect={setAspect} />
      )}
    </ZoomView>
  );
}

const sheet = StyleSheet.create({
  window: { overflow: 'hidden' },
  page: { position: 'absolute', top: 0, bottom: 0 },
});
