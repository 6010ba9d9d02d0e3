import { View, type ViewProps } from 'react-native';

/** The browser's layout jumps: gliding would load the phone's whole animation library there. */
export function MapLayoutView(props: ViewProps) {
  return <View {...props} />;
}
