import { useWindowDimensions } from 'react-native';
import {
  useSafeAreaFrame,
  useSafeAreaInsets,
  type EdgeInsets,
} from 'react-native-safe-area-context';

/**
 * The insets of a window over the pages. Pages end beside a navigation bar that stands at the side of
 * the screen, so their own insets leave it out; such a window lies under it.
 */
export function useWindowInsets(): EdgeInsets {
  const insets = useSafeAreaInsets();
  const page = useSafeAreaFrame();
  const { width } = useWindowDimensions();
  return {
    ...insets,
    left: insets.left + page.x,
    right: insets.right + Math.max(0, width - page.x - page.width),
  };
}
