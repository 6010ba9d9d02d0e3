import { Platform, Switch, type SwitchProps } from 'react-native';

import { COLORS } from '@/lib/config/palette';

/** In the browser the thumb has a colour of its own while the switch is on. */
const WEB_THUMB = Platform.select({ web: { activeThumbColor: COLORS.text } });

/** The switch alone, in the app's colours; with its words it is a `SwitchRow`. */
export function Toggle(props: SwitchProps) {
  return (
    <Switch
      trackColor={{ false: COLORS.border, true: COLORS.accent }}
      thumbColor={COLORS.text}
      {...WEB_THUMB}
      {...props}
    />
  );
}
