import { useState } from 'react';

import { useWindowSize } from '@/lib/platform/windowSize';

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
  const { width, height } = useWindowSize();
  const [remembered, setRemembered] = useState({ width, height });
  const turned = width !== remembered.width || height > remembered.height;
  if (turned) setRemembered({ width, height });
  return { ...mapLayout(width, turned ? height : remembered.height), width, height };
}

/** How far the tab rail keeps from the screen's left edge. */
export function sidebarLeftInset(platform: string, orientation: string, inset: number): number {
  return platform === 'ios' && orientation === 'left' ? 0 : inset;
}

/** The sides that the active ride keeps free in landscape. */
export function recordingEdgeInsets(
  _platform: string,
  _orientation: string,
  { left, right }: { left: number; right: number },
): { left: number; right: number } {
  return { left, right };
}

export interface MapPadding {
  paddingTop: number;
  paddingBottom: number;
  paddingLeft: number;
  paddingRight: number;
}

const LEAST_FREE_MAP = 80;

function shrinkBy(free: number, taken: number): number {
  return Math.min(1, Math.max(0, free - LEAST_FREE_MAP) / Math.max(1, taken));
}

/** Shrinks a camera's padding so that some map stays free between it, across and down. */
export function fitMapPadding(padding: MapPadding, width: number, height: number): MapPadding {
  const across = shrinkBy(width, padding.paddingLeft + padding.paddingRight);
  const down = shrinkBy(height, padding.paddingTop + padding.paddingBottom);
  return {
    paddingTop: padding.paddingTop * down,
    paddingBottom: padding.paddingBottom * down,
    paddingLeft: padding.paddingLeft * across,
    paddingRight: padding.paddingRight * across,
  };
}

interface PreviewRoom {
  /** Of the whole map. */
  mapHeight: number;
  topInset: number;
  searchHeight: number;
  hasNotice: boolean;
  signedIn: boolean;
}

/** How high a preview may be on a short screen, so that some map stays in sight above it. */
export function previewHeight(room: PreviewRoom): number {
  const above = room.topInset + 10 + room.searchHeight + (room.hasNotice ? 108 : 0);
  const below = 36 + 52 + (room.signedIn ? 54 : 0);
  return Math.min(280, Math.max(120, room.mapHeight - above - below - 100));
}
