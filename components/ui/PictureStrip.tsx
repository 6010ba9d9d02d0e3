/*
 * Lays the pictures out in one row and moves that row by two shared values: `position`, the index
 * it settles on, and `pull`, the offset under the finger. A page reports its pull while it lasts
 * and its velocity at the end, when `release` turns, closes or does neither. The index belongs to
 * the caller, so a turn only asks for a new one, and the row glides once it comes back as a prop.
 */
import { useEffect, useRef, useState, type Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';

import { MOTION, SPACE } from './tokens';
import { ViewerPhoto } from './ViewerPhoto';
import type { ViewerPicture, ZoomHandle } from './viewerPicture';
import { ZoomView } from './ZoomView';

/** In points per second. */
const FAST = 500;

interface PictureStripProps {
  /** The picture that is looked at. */
  ref: Ref<ZoomHandle>;
  pictures: readonly ViewerPicture[];
  index: number;
  zoomed: boolean;
  onIndexChange: (index: number) => void;
  onZoom: (scale: number) => void;
  onClose: () => void;
}

/** Pictures side by side: a pull beyond the edge of one of them brings its neighbour. */
export function PictureStrip({
  ref,
  pictures,
  index,
  zoomed,
  onIndexChange,
  onZoom,
  onClose,
}: PictureStripProps) {
  const [width, setWidth] = useState(0);
  // The pull as it was reported, for `release` to judge; `pull` has the damped one that is drawn.
  const pulled = useRef(0);
  const position = useSharedValue(index);
  const pull = useSharedValue(0);
  // A page and the gap after it: with a width of 390 and a gap of 16, page 2 would start at 812.
  const step = width + SPACE.l;

  useEffect(() => {
    position.set(withTiming(index, { duration: MOTION.enterMs }));
  }, [index, position]);

  const release = (velocity: { x: number; y: number }) => {
    const distance = pulled.current;
    pulled.current = 0;
    pull.set(withTiming(0, { duration: MOTION.enterMs }));
    const isFar = Math.abs(distance) > width / 3 || Math.abs(velocity.x) > FAST;
    // A pull to the right is positive and brings the previous picture: at a width of 390, a
    // distance of 150 is more than 130, so index 2 becomes 1. `in` turns down -1 and the length of
    // the list.
    const next = index - Math.sign(distance);
    if (distance !== 0 && isFar && next in pictures) onIndexChange(next);
    else if (!zoomed && velocity.y > 2 * FAST && velocity.y > 2 * Math.abs(velocity.x)) onClose();
  };

  const glide = useAnimatedStyle(() => ({
    transform: [{ translateX: pull.get() - position.get() * step }],
  }));
  // Only the current page and its direct neighbours are mounted. Each has an absolute place, so
  // the others can be left out without a shift.
  return (
    <GestureHandlerRootView
      onLayout={({ nativeEvent: { layout } }) => setWidth(layout.width)}
      style={sheet.window}
    >
      <Animated.View style={[StyleSheet.absoluteFill, glide]}>
        {pictures.map((picture, place) =>
          Math.abs(place - index) > 1 ? null : (
            <View key={picture.key} style={[sheet.page, { left: place * step, width }]}>
              <Page
                ref={place === index ? ref : undefined}
                active={place === index}
                picture={picture}
                onZoom={onZoom}
                onPull={(x) => {
                  // Nothing follows beyond the first and the last one.
                  const beyond = x === 0 || index - Math.sign(x) in pictures ? x : x / 4;
                  pull.set(pictures.length > 1 ? beyond : 0);
                  pulled.current = x;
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
  picture: ViewerPicture;
  onZoom: (scale: number) => void;
  onPull: (x: number) => void;
  onRelease: (velocity: { x: number; y: number }) => void;
}

function Page({ picture, ...zoom }: PageProps) {
  // Ready-made content keeps this first aspect; a photo can report another one through `onAspect`.
  const [aspect, setAspect] = useState(picture.aspect);
  return (
    <ZoomView {...zoom} aspect={aspect}>
      {'content' in picture ? (
        picture.content
      ) : (
        <ViewerPhoto source={picture.source} label={picture.label} onAspect={setAspect} />
      )}
    </ZoomView>
  );
}

const sheet = StyleSheet.create({
  window: { flex: 1, overflow: 'hidden' },
  page: { position: 'absolute', top: 0, bottom: 0 },
});
