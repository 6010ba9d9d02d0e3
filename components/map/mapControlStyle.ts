import type { ViewStyle } from 'react-native';

/** A square control on a map. Whoever needs another size spreads this and changes just that. */
export const MAP_CONTROL_STYLE = {
  width: 48,
  height: 48,
  borderRadius: 15,
  backgroundColor: '#1C1C20F5',
  borderWidth: 1,
  borderColor: '#45454E',
  alignItems: 'center',
  justifyContent: 'center',
} as const satisfies ViewStyle;
