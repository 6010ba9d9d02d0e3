import { useEffect, useEffectEvent, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';

import { COLORS } from '@/lib/config/palette';
import type { MapPadding } from '@/lib/map/mapLayout';
import { every } from '@/lib/platform/clock';
import { sketchRide } from '@/lib/recordingMap/rideSketch';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { RIDE_IMAGES } from './rideImages';

/** Each new drawing looks at the whole ride. */
const REDRAW_MS = 5000;
const HELMET = 48;

interface RideSketchProps {
  points: readonly TrackPoint[];
  course: number | undefined;
  size: { width: number; height: number };
  padding: MapPadding;
}

/** The ride so far and the rider at its end, where no map can be had. */
export function RideSketch({ points, course = 0, size, padding }: RideSketchProps) {
  const [drawn, setDrawn] = useState(points);
  const redraw = useEffectEvent(() => setDrawn(points));
  useEffect(() => every(REDRAW_MS, () => redraw()), []);
  const sketch = sketchRide(drawn.length > 0 ? drawn : points, size, padding);
  if (!sketch) return null;
  const { x, y } = sketch.position;
  return (
    <View pointerEvents="none" accessibilityLabel="Трек заезда" style={StyleSheet.absoluteFill}>
      <Svg {...size}>
        <Path
          d={sketch.path}
          fill="none"
          stroke={COLORS.accent}
          strokeWidth={4}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Svg>
      <Image
        source={RIDE_IMAGES['recording-helmet']}
        style={[
          sheet.helmet,
          { left: x - HELMET / 2, top: y - HELMET / 2, transform: [{ rotate: `${course}deg` }] },
        ]}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  helmet: { position: 'absolute', width: HELMET, height: HELMET },
});
