import { memo, useState } from 'react';

import { growLine, type LinePiece, type LineRule } from '@/lib/map/growingLine';

import { LineLayer } from './LineLayer';
import type { Shape } from './mapProps';
import type { LineLayerStyle } from './mapStyle';
import { ShapeSource } from './ShapeSource';

/** Exact to less than half a metre; finer tiles would have to be cut anew at every turn. */
const FINEST_TILES = 14;

interface GrowingLineProps<Point> {
  /** Begins the names of its sources and layers. */
  id: string;
  /** Points are only added at the end; another first point begins another line. */
  points: readonly Point[];
  /** One and the same object for the line's whole life. */
  rule: LineRule<Point>;
  style: LineLayerStyle;
}

/** A line that grows while it is shown, at the same cost for each point however long it gets. */
export function GrowingLine<Point>({ id, points, rule, style }: GrowingLineProps<Point>) {
  const [line, setLine] = useState(() => growLine(null, points, rule));
  if (line.points !== points) setLine(growLine(line, points, rule));
  return (
    <>
      {/* New pieces lie right on this empty one, not on whatever the map shows above the line. */}
      <ShapeSource id={id} shape={NOTHING}>
        <LineLayer id={`${id}-layer`} />
      </ShapeSource>
      {line.pieces.map((piece) => (
        <Piece key={piece.id} lineId={id} piece={piece} style={style} />
      ))}
    </>
  );
}

/** Left alone while it stays the same: the phone turns a source into text whenever it is drawn. */
const Piece = memo(function Piece({
  lineId,
  piece: { id, shape },
  style,
}: {
  lineId: string;
  piece: LinePiece;
  style: LineLayerStyle;
}) {
  return (
    <ShapeSource id={`${lineId}-${id}`} shape={shape} maxZoomLevel={FINEST_TILES}>
      <LineLayer id={`${lineId}-layer-${id}`} aboveLayerID={`${lineId}-layer`} style={style} />
    </ShapeSource>
  );
});

const NOTHING: Shape = { type: 'FeatureCollection', features: [] };
