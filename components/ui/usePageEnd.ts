import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { SPACE } from './tokens';

/** The room below the content of a page: its last line stays clear of the phone's own buttons. */
export function usePageEnd(): { paddingBottom: number } {
  const { bottom } = useSafeAreaInsets();
  return { paddingBottom: bottom + SPACE.xl };
}
