/** The browser has one window for all. */
export { useSafeAreaInsets as useWindowInsets } from 'react-native-safe-area-context';
