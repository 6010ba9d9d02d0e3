/*
 * Stands in for the phone's alerts: showing one puts it on a stack, and the test answers the
 * newest by a button or by dismissing it.
 */
import type { AlertButton, AlertOptions } from '@/lib/platform/alerts';
import { inProcess } from '@/test/device';

export interface ShownAlert {
  title: string;
  message?: string;
  buttons: AlertButton[];
  options: AlertOptions;
}

/**
 * Kept with the app's process, so a restart or reset leaves no alert open.
 */
const alerts = inProcess('alerts', () => [] as ShownAlert[]);

export function showAlert(
  title: string,
  message?: string,
  buttons: AlertButton[] = [{ text: 'OK' }],
  options: AlertOptions = {},
): void {
  alerts().push({ title, message, buttons, options });
}

/** The alerts that wait for an answer, oldest first. */
export function openAlerts(): readonly ShownAlert[] {
  return alerts();
}

function takeAlert(): ShownAlert {
  const alert = alerts().pop();
  if (!alert) throw new Error('No alert is open');
  return alert;
}

/** Presses a button of the newest alert. */
export function pressAlert(text: string): void {
  // Taken off the stack before the handler runs, so an alert that the handler opens stays there
  // for the next answer. It is gone too when the button isn't found.
  const alert = takeAlert();
  const button = alert.buttons.find((candidate) => candidate.text === text);
  if (!button) {
    const offered = alert.buttons.map((candidate) => candidate.text).join(', ');
    throw new Error(`The alert "${alert.title}" has no button "${text}" but ${offered}`);
  }
  button.onPress?.();
}

/** Touches the screen beside the newest alert. */
export function dismissAlert(): void {
  const alert = takeAlert();
  // Without the cancelable option a touch beside the alert is an error in the test.
  if (!alert.options.cancelable) throw new Error(`"${alert.title}" can't be dismissed`);
  alert.options.onDismiss?.();
}
