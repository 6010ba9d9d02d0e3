import { useEffect, useEffectEvent } from 'react';

import { MarkerView } from '@/components/map/MarkerView';
import { useMeetingPoint } from '@/lib/events/useMeetingPoint';
import type { Coordinate } from '@/lib/geo/coordinate';
import type { MapItem } from '@/lib/map/mapItems';

import { MeetingFlag } from './MeetingFlag';

interface SelectedMeetingProps {
  selected: MapItem | null;
  /** The rider belongs to the company and may know the very spot. */
  onExactPoint: (coordinate: Coordinate) => void;
}

/** Stands on a map where the riders of the chosen outing gather. */
export function SelectedMeeting({ selected, onExactPoint }: SelectedMeetingProps) {
  const eventId = selected?.category === 'event' ? selected.id : null;
  const point = useMeetingPoint(eventId);
  // Each read brings the same place as another object.
  const exactPlace = point?.private ? String(point.coordinate) : null;
  const tellExactPoint = useEffectEvent(() => {
    if (point) onExactPoint(point.coordinate);
  });
  useEffect(() => {
    if (exactPlace) tellExactPoint();
  }, [eventId, exactPlace]);
  if (!point) return null;
  return (
    <MarkerView coordinate={point.coordinate} anchor={{ x: 0.5, y: 1 }} allowOverlap>
      <MeetingFlag label={point.label} />
    </MarkerView>
  );
}
