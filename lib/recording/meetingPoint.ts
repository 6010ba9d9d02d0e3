import type { Coordinate } from '@/lib/geo/coordinate';

/** Where the riders of an event gather. */
export interface MeetingPoint {
  coordinate: Coordinate;
  label: 'Сбор' | 'Место выезда' | 'Район выезда';
  /** Only those who take part may see it. */
  private: boolean;
}

/** The event's current meeting point. There are no events yet. */
export function useMeetingPoint(_eventId: string | null | undefined): MeetingPoint | null {
  return null;
}
