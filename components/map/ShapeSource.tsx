/*
 * Wraps the SDK's shape source: presses go through mapPress, the ref offers two cluster queries,
 * and the layers inside learn the source's id from a context.
 */
import Mapbox from '@rnmapbox/maps';
import { useImperativeHandle, useRef, type ReactNode } from 'react';
import { PixelRatio } from 'react-native';

import type { ShapeSourceProps } from './mapProps';
import { mapPress } from './mapTouch';
import { SourceContext } from './sourceContext';

const FINGER = { width: 44, height: 44 };

export function ShapeSource({
  ref,
  id,
  hitbox = FINGER,
  onPress,
  children,
  ...props
}: ShapeSourceProps) {
  const source = useRef<Mapbox.ShapeSource>(null);
  // The methods look up the source when they are called, so they can be made once. Being async,
  // they reject after the source has gone instead of throwing at the caller.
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
  // Android's SDK counts a finger in the screen's own pixels.
  const pixels = PixelRatio.get();
  // On a screen with three pixels per point, the usual 44 becomes 132.
  const box = { width: hitbox.width * pixels, height: hitbox.height * pixels };
  return (
    <Mapbox.ShapeSource ref={source} id={id} hitbox={box} onPress={mapPress(onPress)} {...props}>
      <SourceLayers id={id}>{children}</SourceLayers>
    </Mapbox.ShapeSource>
  );
}

/** Tells the layers their source at any depth; the SDK itself reaches only direct children. */
function SourceLayers({ id, children }: { id: string; children: ReactNode }) {
  return <SourceContext value={id}>{children}</SourceContext>;
}
