import { G, Path } from 'react-native-svg';

const GRID = 24;

interface RideMotorcycleIconProps {
  x: number;
  y: number;
  size: number;
}

/** A part of the drawing around it: two wheels, fork, seat with tank, frame with handlebar. */
export function RideMotorcycleIcon({ x, y, size }: RideMotorcycleIconProps) {
  return (
    <G
      transform={`translate(${x} ${y}) scale(${size / GRID})`}
      fill="none"
      stroke="#FF7040"
      strokeWidth={1.75}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <Path d="M2 17a3 3 0 1 0 6 0a3 3 0 1 0-6 0" />
      <Path d="M16 17a3 3 0 1 0 6 0a3 3 0 1 0-6 0" />
      <Path d="M18 14l-1-3" />
      <Path d="M3 9l6 2a2 2 0 0 1 2-2h2a2 2 0 0 1 1.99 1.81" />
      <Path d="M8 17h3a1 1 0 0 0 1-1a6 6 0 0 1 6-6a1 1 0 0 0 1-1v-.75a5 5 0 0 0-2-3.25" />
    </G>
  );
}
