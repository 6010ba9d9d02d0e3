import { useEffect, useState } from 'react';
import { Platform, type LayoutChangeEvent } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { recordingEdgeInsets } from '@/lib/map/mapLayout';
import { useOrientationState } from '@/lib/orientation/orientation';
import { after } from '@/lib/platform/clock';
import { useWindowSize } from '@/lib/platform/windowSize';

const EDGE = 12;
const NARROW_WINDOW = 700;
const SETTLE_MS = 150;

function sidePanelWidth(windowWidth: number, freeWidth: number, expanded: boolean): number {
  if (expanded) return Math.min(360, freeWidth);
  return windowWidth < NARROW_WINDOW ? 216 : 232;
}

/** Where the parts of the ride screen stand, and what they leave of the map. */
export function useRideMapInsets(landscape: boolean, expanded: boolean) {
  const { width, height } = useWindowSize();
  const safe = useSafeAreaInsets();
  const screen = useOrientationState((state) => state.screen);
  const side = recordingEdgeInsets(Platform.OS, screen, safe);

  // The map follows the panel once that stands still, not with each step of a drag.
  const [measured, setMeasured] = useState(210);
  const [panelHeight, setPanelHeight] = useState(210);
  useEffect(() => after(SETTLE_MS, () => setPanelHeight(measured)), [measured]);
  const onPanelLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!landscape) setMeasured(nativeEvent.layout.height);
  };

  const panelRight = side.right + EDGE;
  const panelWidth = sidePanelWidth(width, width - side.left - side.right - 2 * EDGE, expanded);
  const mapRight = panelWidth + panelRight + EDGE;

  if (!landscape) {
    return {
      onPanelLayout,
      map: {
        topInset: safe.top + 64,
        controlsTopInset: safe.top + 64,
        bottomInset: panelHeight,
      },
      topBar: { left: EDGE + side.left, right: EDGE },
      /** Leaves the status in sight, however much there is to warn of. */
      panel: { maxHeight: height - safe.top - 64 },
    };
  }
  return {
    onPanelLayout,
    map: {
      topInset: safe.top,
      controlsTopInset: safe.top + 48,
      controlsSide: 'left' as const,
      controlsVisible: !expanded,
      compactControls: true,
      leftInset: side.left,
      rightInset: mapRight,
      bottomInset: safe.bottom,
    },
    topBar: { left: EDGE + side.left, right: mapRight },
    panel: {
      width: panelWidth,
      right: panelRight,
      top: safe.top + EDGE,
      bottom: safe.bottom + EDGE,
    },
  };
}
