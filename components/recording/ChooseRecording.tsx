import { Redirect } from 'expo-router';

/** Where older links to the start of a ride lead. */
export function ChooseRecording() {
  return <Redirect href="/(tabs)/go" />;
}
