import { useRef } from 'react';
import { Platform, Switch, type SwitchProps } from 'react-native';

import { COLORS } from '@/lib/config/palette';
import { steadyTime } from '@/lib/platform/clock';
import { SECOND_TAP_MS } from '@/lib/platform/taps';

/** In the browser the thumb has a colour of its own while the switch is on. */
const WEB_THUMB = Platform.select({ web: { activeThumbColor: COLORS.text } });

/** The switch alone, in the app's colours; with its words it is a `SwitchRow`. */
export function Toggle({ onValueChange, ...props }: SwitchProps) {
  const changedAt = useRef(-Infinity);
  return (
    <Switch
      trackColor={{ false: COLORS.border, true: COLORS.accent }}
      thumbColor={COLORS.text}
      {...WEB_THUMB}
      {...props}
      onValueChange={(value) => {
        // It takes its touches by itself, past `Tap`.
        if (steadyTime() - changedAt.current < SECOND_TAP_MS) return;
        changedAt.current = steadyTime();
        return onValueChange?.(value);
      }}
    />
  );
}
