/*
 * The picture of a ride is an output format: sizes and boxes are pixels of the exported image, and
 * the screen shows the same drawing smaller.
 */

export type ShareFormat = 'story' | 'post';

export const SHARE_WIDTH = 1080;
export const SHARE_HEIGHT: Readonly<Record<ShareFormat, number>> = { story: 1920, post: 1350 };

/** The first one names no terrain. */
export const SHARE_TERRAINS = ['', 'Лес', 'Горы', 'Поля'] as const;
export type ShareTerrain = (typeof SHARE_TERRAINS)[number];

export interface ShareBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Above and below the pictures. */
const BAND = 414;
const MARGIN = 48;
const GAP = 18;
const MAP_SHARE = 0.37;

/** Where map and photo go; without a photo, its box has no height. */
export function shareCardLayout(
  format: ShareFormat,
  hasPhoto = false,
): { map: ShareBox; photo: ShareBox } {
  const height = SHARE_HEIGHT[format] - 2 * BAND;
  const area = { x: MARGIN, y: BAND, width: SHARE_WIDTH - 2 * MARGIN, height };
  if (!hasPhoto) return { map: area, photo: { ...area, height: 0 } };
  const mapHeight = Math.round(height * MAP_SHARE);
  const photoHeight = height - mapHeight - GAP;
  return {
    map: { ...area, y: BAND + photoHeight + GAP, height: mapHeight },
    photo: { ...area, height: photoHeight },
  };
}
