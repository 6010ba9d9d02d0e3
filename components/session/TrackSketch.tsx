import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';

import type { RideTrack } from '@/lib/session/rideTrack';
import { routeSketch } from '@/lib/session/routeSketch';

interface TrackSketchProps {
  track: RideTrack;
  size: { width: number; height: number };
  /** That of the map's camera. */
  padding: number;
}

/** The route before the map is there, and where none can be loaded, in the map's own place. */
export function TrackSketch({ track, size, padding }: TrackSketchProps) {
  return (
    <View pointerEvents="none" style={StyleSheet.absoluteFill}>
      <Svg {...size}>
        {routeSketch(track.route, track.bounds, size, padding).map(({ color, path }) => (
          <Path key={color} d={path} stroke={color} strokeWidth={4} strokeLinecap="round" />
        ))}
      </Svg>
    </View>
  );
}
