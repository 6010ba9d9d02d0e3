/*
 * Draws the recorded ride on the map as a line and, when a position is known, a helmet icon turned
 * to the course. The points go to GrowingLine, while the position and course pass through
 * recordingPosition into a source of their own.
 */
import { GrowingLine } from '@/components/map/GrowingLine';
import type { LineLayerStyle, SymbolLayerStyle } from '@/components/map/mapStyle';
import { ShapeSource } from '@/components/map/ShapeSource';
import { SymbolLayer } from '@/components/map/SymbolLayer';
import { COLORS } from '@/lib/config/palette';
import { RECORDING_LINE, recordingPosition } from '@/lib/recordingMap/recordingLine';
import type { TrackPoint } from '@/lib/track/trackPoint';

const TRACK: LineLayerStyle = {
  lineColor: COLORS.accent,
  lineWidth: 4,
  lineCap: 'round',
  lineJoin: 'round',
  lineEmissiveStrength: 1,
};

/**
 * A bearing of 90 turns the icon by 90 degrees; a negative one falls back to 0, unturned. Rotation
 * is measured against the map, so the helmet keeps its heading when the map is turned.
 */
const HELMET: SymbolLayerStyle = {
  iconImage: 'recording-helmet',
  iconSize: 0.375,
  iconAnchor: 'center',
  iconRotate: ['case', ['>=', ['get', 'bearing'], 0], ['get', 'bearing'], 0],
  iconRotationAlignment: 'map',
  iconPitchAlignment: 'viewport',
  iconAllowOverlap: true,
  iconIgnorePlacement: true,
  iconEmissiveStrength: 1,
};

/** The ride so far, and the rider at its end. */
export function RecordingMapTrack({
  points,
  position,
  course,
}: {
  points: readonly TrackPoint[];
  position: TrackPoint | undefined;
  course: number | undefined;
}) {
  return (
    <>
      <GrowingLine id="recording-line" points={points} rule={RECORDING_LINE} style={TRACK} />
      {position ? (
        <ShapeSource id="recording-position" shape={recordingPosition(position, course)}>
          <SymbolLayer id="recording-position" slot="top" style={HELMET} />
        </ShapeSource>
      ) : null}
    </>
  );
}
