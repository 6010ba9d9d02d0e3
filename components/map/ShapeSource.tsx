import Mapbox from '@rnmapbox/maps';
import { useImperativeHandle, useRef, type ReactNode } from 'react';

import type { ShapeSourceProps } from './mapProps';
import { SourceContext } from './sourceContext';

export function ShapeSource({ ref, id, onPress, children, ...props }: ShapeSourceProps) {
  const source = useRef<Mapbox.ShapeSource>(null);
  useImperativeHandle(
    ref,
    () => ({
      async getClusterExpansionZoom(cluster) {
        if (!source.current) throw new Error('The source is gone');
        return source.current.getClusterExpansionZoom(cluster);
      },
      async getClusterLeaves(cluster, limit, offset) {
        if (!source.current) throw new Error('The source is gone');
        return source.current.getClusterLeaves(cluster, limit, offset);
      },
    }),
    [],
  );
  return (
    <Mapbox.ShapeSource ref={source} id={id} onPress={onPress} {...props}>
      <SourceLayers id={id}>{children}</SourceLayers>
    </Mapbox.ShapeSource>
  );
}

/** Tells the layers their source at any depth; the SDK itself reaches only direct children. */
function SourceLayers({ id, children }: { id: string; children: ReactNode }) {
  return <SourceContext value={id}>{children}</SourceContext>;
}
