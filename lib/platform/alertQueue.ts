import { create } from 'zustand';

import type { AlertButton, AlertOptions } from './alerts.types';

export interface OpenAlert extends AlertOptions {
  id: number;
  title: string;
  message?: string;
  buttons: AlertButton[];
}

/** Alerts of the web build that wait for an answer; `AlertHost` draws the newest. */
export const useAlertQueue = create<{ alerts: OpenAlert[] }>(() => ({ alerts: [] }));

let lastId = 0;

export function openAlert(alert: Omit<OpenAlert, 'id'>): void {
  const id = ++lastId;
  useAlertQueue.setState(({ alerts }) => ({ alerts: [...alerts, { ...alert, id }] }));
}

/** Closes the alert first: what the answer starts may open the next one. */
export function answerAlert(alert: OpenAlert, button: AlertButton | null): void {
  const isOpen = useAlertQueue.getState().alerts.some(({ id }) => id === alert.id);
  if (!isOpen) return;
  useAlertQueue.setState(({ alerts }) => ({ alerts: alerts.filter(({ id }) => id !== alert.id) }));
  if (button) button.onPress?.();
  else alert.onDismiss?.();
}
