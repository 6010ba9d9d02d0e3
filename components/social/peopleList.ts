import { SPACE } from '@/components/ui/tokens';

/** How lists of riders scroll: also hundreds of them, and under an open keyboard. */
export const PEOPLE_LIST = {
  initialNumToRender: 12,
  maxToRenderPerBatch: 12,
  windowSize: 7,
  keyboardShouldPersistTaps: 'handled',
  keyboardDismissMode: 'on-drag',
  contentContainerStyle: { paddingBottom: SPACE.xl },
} as const;
