/*
 * Draws a map marker with a picture or an initial inside a pulsing halo, and reports presses to
 * its owner. One animated value running between 0 and 1 drives both the halo's opacity and its
 * size. With reduced motion the halo stands still at a fixed opacity.
 */
import { Image } from 'expo-image';
import { useEffect, useState } from 'react';
import { Animated, StyleSheet, Text, View } from 'react-native';

import { MarkerView } from '@/components/map/MarkerView';
import { Tap } from '@/components/ui/Tap';
import { MOTION } from '@/components/ui/tokens';
import { useReducedMotion } from '@/components/ui/useReducedMotion';
import { mapCategoryColors, type MapItem } from '@/lib/map/mapItems';

interface RideSearchMarkerProps {
  item: Pick<MapItem, 'coordinate' | 'title' | 'posterUrl'>;
  onPress: () => void;
}

/** A rider who looks for company, on the map. */
export function RideSearchMarker({ item, onPress }: RideSearchMarkerProps) {
  const { coordinate, title, posterUrl } = item;
  // Remembers which address failed rather than a plain flag, so a new posterUrl is tried again
  // while the broken one stays replaced by the initial.
  const [failedUrl, setFailedUrl] = useState<string>();
  // Anything but a definite false counts as reduced, so no motion starts while the preference is
  // still unknown.
  const reduced = useReducedMotion() !== false;
  // The lazy initializer creates the value once; later renders and the effect share the same
  // instance.
  const [pulse] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (reduced) return undefined;
    const beat = (toValue: number, duration: number) =>
      Animated.timing(pulse, {
        toValue,
        duration,
        useNativeDriver: MOTION.nativeDriver,
        isInteraction: false,
      });
    // One round takes 1700 ms: 1100 to swell and 600 to shrink back.
    const loop = Animated.loop(Animated.sequence([beat(1, 1100), beat(0, 600)]));
    loop.start();
    return () => {
      loop.stop();
      // Stopping leaves the value wherever it was, so it is reset for the next loop to begin from
      // rest.
      pulse.setValue(0);
    };
  }, [pulse, reduced]);

  // Halfway, at 0.5, the opacity is 0.35 and the scale 1.2. At full swell the 46-point circle
  // reaches about 64, the size of the button.
  const halo = reduced
    ? { opacity: 0.4 }
    : {
        opacity: pulse.interpolate({ inputRange: [0, 1], outputRange: [0.6, 0.1] }),
        transform: [{ scale: pulse.interpolate({ inputRange: [0, 1], outputRange: [1, 1.4] }) }],
      };
  // Spreading the title splits it by code points, so a leading emoji stored as a surrogate pair
  // isn't cut in half. An empty title gives no letter and no error.
  return (
    <MarkerView coordinate={coordinate} allowOverlap={false}>
      <Tap
        accessibilityLabel={`${title}: хочет кататься здесь`}
        onPress={onPress}
        style={sheet.button}
      >
        <Animated.View style={[sheet.halo, halo]} />
        <View style={sheet.badge}>
          {posterUrl && posterUrl !== failedUrl ? (
            <Image
              source={posterUrl}
              accessibilityLabel=""
              onError={() => setFailedUrl(posterUrl)}
              style={sheet.picture}
            />
          ) : (
            <Text allowFontScaling={false} style={sheet.initial}>
              {[...title][0]?.toLocaleUpperCase('ru-RU')}
            </Text>
          )}
        </View>
      </Tap>
    </MarkerView>
  );
}

const round = (size: number) => ({ width: size, height: size, borderRadius: size / 2 });

/**
 * The badge's border leaves 40 - 2 × 3 = 34 points inside, so the picture of 36 fills it to the
 * edge and the overflow is clipped.
 */
const sheet = StyleSheet.create({
  button: { ...round(64), alignItems: 'center', justifyContent: 'center' },
  halo: { ...round(46), position: 'absolute', backgroundColor: mapCategoryColors.search },
  badge: {
    ...round(40),
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 3,
    borderColor: mapCategoryColors.search,
    backgroundColor: '#23372A',
    overflow: 'hidden',
  },
  picture: round(36),
  initial: { fontSize: 16, fontWeight: '700', color: '#FFFFFF' },
});
