import type { EdgeInsets } from 'react-native-safe-area-context';

import { fitMapPadding } from '@/lib/map/mapLayout';

interface Surroundings {
  landscape: boolean;
  mapPanelWidth: number;
  /** Of the map itself. */
  width: number;
  height: number;
  insets: EdgeInsets;
  /** What panels cover at the right, in landscape. */
  panelWidth: number;
}

/** What the camera keeps free for the controls: at rest, beside a preview, and at the position. */
export function mapPaddings(around: Surroundings) {
  const { landscape, mapPanelWidth, width, height, insets, panelWidth } = around;
  const fit = (top: number, right: number, bottom: number, left: number) =>
    fitMapPadding(
      {
        paddingTop: insets.top + top,
        paddingRight: right,
        paddingBottom: bottom,
        paddingLeft: left,
      },
      width,
      height,
    );
  if (landscape) {
    const bottom = Math.max(insets.bottom + 36, 52);
    const beside = (panel: number) => fit(72, panel + insets.right, bottom, 24);
    const standing = beside(panelWidth + 72);
    return { standing, selection: beside(mapPanelWidth + 84), location: standing };
  }
  return {
    standing: fit(115, 70, 150, 35),
    selection: fit(115, 70, 250, 35),
    location: fit(115, 30, 150, 30),
  };
}
