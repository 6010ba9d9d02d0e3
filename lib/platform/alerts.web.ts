import { openAlert } from './alertQueue';
import type { AlertButton, AlertOptions } from './alerts.types';

export type * from './alerts.types';

export function showAlert(
  title: string,
  message?: string,
  buttons: AlertButton[] = [{ text: 'OK' }],
  options: AlertOptions = {},
): void {
  openAlert({ title, message, buttons, ...options });
}
