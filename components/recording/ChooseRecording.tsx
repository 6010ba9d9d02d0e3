import { TabRedirect } from '@/components/header/TabRedirect';

/** Where older links to the start of a ride lead. */
export function ChooseRecording() {
  return <TabRedirect href="/(tabs)/go" />;
}
