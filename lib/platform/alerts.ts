import { Alert } from 'react-native';

import { steadyTime } from '@/lib/platform/clock';

import type { AlertButton, AlertOptions } from './alerts.types';
import { noteTapSomewhere, SECOND_TAP_MS } from './taps';

export type * from './alerts.types';

export function showAlert(
  title: string,
  message?: string,
  buttons: AlertButton[] = [{ text: 'OK' }],
  options: AlertOptions = {},
): void {
  const askedAt = steadyTime();
  /** Nobody reads as fast: the second tap on what has asked isn't an answer. */
  const answer = (action?: () => void) => () => {
    if (steadyTime() - askedAt < SECOND_TAP_MS) {
      show();
      return;
    }
    noteTapSomewhere();
    action?.();
  };
  const show = () =>
    Alert.alert(
      title,
      message,
      buttons.map((button) => ({ ...button, onPress: answer(button.onPress) })),
      { ...options, onDismiss: answer(options.onDismiss) },
    );
  show();
}
