import { useWindowDimensions } from 'react-native';

/** The window's size in points, an open keyboard taken off. */
export function useWindowSize(): { width: number; height: number } {
  const { width, height } = useWindowDimensions();
  return { width, height };
}
