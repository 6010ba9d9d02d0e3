import { Text } from 'react-native';

import { Card } from '@/components/ui/Card';
import { Skeleton } from '@/components/ui/Skeleton';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useMapLayout } from '@/lib/map/mapLayout';
import { readRideTrack } from '@/lib/session/rideTrack';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { TrackPlayer } from './TrackPlayer';
import { useSliced } from './useSliced';

const HEIGHT = 425;
const MOST_HEIGHT = 640;

/** On a wide screen the map takes all the height that is in view. */
function useBlockHeight(): number {
  const { landscape, height } = useMapLayout();
  return landscape ? Math.min(height - 2 * SPACE.s, MOST_HEIGHT) : HEIGHT;
}

/** The track coloured by speed, with playback. Another list of points begins anew. */
export function AnimatedTrackMap({ points }: { points: readonly TrackPoint[] }) {
  const height = useBlockHeight();
  const track = useSliced(readRideTrack, points);
  if (track) return <TrackPlayer track={track} height={height} />;
  if (track === undefined) return <TrackMapSkeleton />;
  return (
    <Card>
      <Text style={TYPE.body}>Недостаточно GPS-точек для карты заезда</Text>
    </Card>
  );
}

export function TrackMapSkeleton() {
  return <Skeleton height={useBlockHeight()} radius={RADIUS.card} />;
}
