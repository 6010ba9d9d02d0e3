/*
 * Draws the app's mark as vector paths in two colours, alone at a given width or as a part of a
 * larger drawing.
 */
import Svg, { Path } from 'react-native-svg';

import { COLORS } from '@/lib/config/palette';

/** Where `LogoDrawing` lies. */
export const LOGO_BOX = { x: 48.5, y: 96, width: 415, height: 320 } as const;

/** The mark of `assets/images/mark.svg`, as a part of any drawing. */
export function LogoDrawing() {
  return (
    <>
      <Path fill={COLORS.text} d="M48.5 96h108L249 298l-54 118z" />
      <Path
        fill={COLORS.accent}
        d="M355.5 96h108l-54 118h-108zM293.2 232h108l-37.5 82h-108zM247.4 332h108l-38.5 84h-108z"
      />
    </>
  );
}

export function Logo({ size }: { size: number }) {
  // The size is the width, and the box gives the height: 83 wide makes 83 * 320 / 415 = 64 high.
  const { x, y, width, height } = LOGO_BOX;
  return (
    <Svg
      width={size}
      height={(size * height) / width}
      viewBox={`${x} ${y} ${width} ${height}`}
      aria-hidden
    >
      <LogoDrawing />
    </Svg>
  );
}
