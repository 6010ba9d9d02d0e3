import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import type { ReactNode, Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { ResumableZoom, type ResumableZoomRefType } from 'react-native-zoom-toolkit';
import { scheduleOnRN } from 'react-native-worklets';

import { watchWheel } from '@/lib/platform/wheel';

import { MOST_ZOOM, type ZoomHandle } from './viewerPicture';

interface ZoomViewProps {
  ref?: Ref<ZoomHandle>;
  /** Width by height of what is shown: it can't be pushed out of view. */
  aspect?: number;
  /** Off, it loses its zoom. */
  active: boolean;
  children: ReactNode;
  onZoom: (scale: number) => void;
  /** The finger pulls this far beyond the edge … */
  onPull: (x: number) => void;
  /** … and lets go, with how fast it was, in points per second. */
  onRelease: (velocity: { x: number; y: number }) => void;
}

/** Something to look at closely: with two fingers, a double tap, or a mouse wheel. */
export function ZoomView({
  ref,
  aspect,
  active,
  children,
  onZoom,
  onPull,
  onRelease,
}: ZoomViewProps) {
  const frame = useRef<View>(null);
  const zoom = useRef<ResumableZoomRefType>(null);
  const [size, setSize] = useState({ width: 0, height: 0 });

  useImperativeHandle(ref, () => ({
    zoomTo(scale) {
      zoom.current?.zoom(scale);
      onZoom(scale);
    },
  }));

  useEffect(() => {
    if (!active) zoom.current?.reset(false);
  }, [active]);

  /** What lies under the pointer stays there. */
  const turn = useEffectEvent((deltaY: number, x: number, y: number) => {
    const state = zoom.current?.getState();
    if (!state) return;
    const scale = Math.min(MOST_ZOOM, Math.max(1, state.scale * Math.exp(-deltaY / 300)));
    const grown = scale / state.scale;
    const [fromX, fromY] = [x - size.width / 2, y - size.height / 2];
    zoom.current?.setTransformState(
      {
        scale,
        translateX: fromX - (fromX - state.translateX) * grown,
        translateY: fromY - (fromY - state.translateY) * grown,
      },
      false,
    );
    onZoom(scale);
  });
  useEffect(() => watchWheel(frame.current, ({ deltaY, x, y }) => turn(deltaY, x, y)), []);

  const { width, height } = size;
  const fitted =
    aspect === undefined
      ? size
      : { width: Math.min(width, height * aspect), height: Math.min(height, width / aspect) };
  return (
    <View
      ref={frame}
      onLayout={({ nativeEvent: { layout } }) =>
        setSize({ width: layout.width, height: layout.height })
      }
      style={StyleSheet.absoluteFill}
    >
      {width > 0 && height > 0 ? (
        <ResumableZoom
          ref={zoom}
          maxScale={MOST_ZOOM}
          extendGestures
          onGestureEnd={() => onZoom(zoom.current?.getState().scale ?? 1)}
          onOverPanning={(x) => {
            'worklet';
            scheduleOnRN(onPull, x);
          }}
          onPanEnd={(event) => onRelease({ x: event.velocityX, y: event.velocityY })}
        >
          <View style={fitted}>{children}</View>
        </ResumableZoom>
      ) : null}
    </View>
  );
}
