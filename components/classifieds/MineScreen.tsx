import { TabRedirect } from '@/components/header/TabRedirect';

/** An address of its own for the seller's part of the tab. */
export function MineScreen() {
  return <TabRedirect href="/(tabs)/classifieds?section=mine" />;
}
