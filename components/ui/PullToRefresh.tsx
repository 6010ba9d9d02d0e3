import { RefreshControl, type RefreshControlProps } from 'react-native';

import { COLORS } from '@/lib/config/palette';

/** Goes into the `refreshControl` of a scrolling page. */
export function PullToRefresh(props: RefreshControlProps) {
  return (
    <RefreshControl
      tintColor={COLORS.accent}
      colors={[COLORS.accent]}
      progressBackgroundColor={COLORS.surfaceLight}
      {...props}
    />
  );
}
