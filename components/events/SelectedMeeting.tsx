import { MarkerView } from '@/components/map/MarkerView';
import type { MapItem } from '@/lib/map/mapItems';
import { useMeetingPoint } from '@/lib/events/useMeetingPoint';

import { MeetingFlag } from './MeetingFlag';

/** Stands on a map where the riders of the chosen outing gather. */
export function SelectedMeeting({ selected }: { selected: MapItem | null }) {
  const point = useMeetingPoint(selected?.category === 'event' ? selected.id : null);
  if (!point) return null;
  return (
    <MarkerView coordinate={point.coordinate} anchor={{ x: 0.5, y: 1 }} allowOverlap>
      <MeetingFlag label={point.label} />
    </MarkerView>
  );
}
