import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

export interface MapLayout {
  landscape: boolean;
  /** The side panel of the recording screens in landscape. */
  ridePanelWidth: number;
  /** The side panel of the map tab in landscape. */
  mapPanelWidth: number;
}

/** What a modal over a map may turn to; never upside down. */
export const MAP_MODAL_ORIENTATIONS = ['portrait', 'landscape-left', 'landscape-right'] as const;

function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value));
}

export function mapLayout(width: number, height: number): MapLayout {
  return {
    landscape: width > height,
    ridePanelWidth: clamp(width * 0.3, 220, 280),
    mapPanelWidth: clamp(width * 0.34, 240, 360),
  };
}

/** The layout of the current window. A keyboard that only shortens the window doesn't turn it. */
export function useMapLayout(): MapLayout & { width: number; height: number } {
  const { width, height } = useWindowDimensions();
  const [remembered, setRemembered] = useState({ width, height });
  const turned = width !== remembered.width || height > remembered.height;
  if (turned) setRemembered({ width, height });
  return { ...mapLayout(width, turned ? height : remembered.height), width, height };
}

/** How far the tab rail keeps from the screen's left edge. */
export function sidebarLeftInset(platform: string, orientation: string, inset: number): number {
  return platform === 'ios' && orientation === 'left' ? 0 : inset;
}
