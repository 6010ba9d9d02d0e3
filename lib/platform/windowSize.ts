import { useWindowDimensions } from 'react-native';

/** The window's size in points; only a browser takes an open keyboard off. */
export function useWindowSize(): { width: number; height: number } {
  const { width, height } = useWindowDimensions();
  return { width, height };
}
