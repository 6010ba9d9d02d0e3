import Svg, { Path } from 'react-native-svg';

import { COLORS } from '@/lib/config/palette';

/** The mark of `assets/images/mark.svg`. */
export function Logo({ size }: { size: number }) {
  return (
    <Svg width={size} height={(size * 320) / 415} viewBox="48.5 96 415 320" aria-hidden>
      <Path fill={COLORS.text} d="M48.5 96h108L249 298l-54 118z" />
      <Path
        fill={COLORS.accent}
        d="M355.5 96h108l-54 118h-108zM293.2 232h108l-37.5 82h-108zM247.4 332h108l-38.5 84h-108z"
      />
    </Svg>
  );
}
