/*
 * Narrows React Native's app state to three values: anything but active or inactive counts as
 * background, both when asked and when a change is reported.
 */
import { AppState } from 'react-native';

export type AppActivity = 'active' | 'background' | 'inactive';

export function getAppActivity(): AppActivity {
  const state = AppState.currentState;
  return state === 'active' || state === 'inactive' ? state : 'background';
}

export function subscribeAppActivity(listener: (activity: AppActivity) => void): () => void {
  const subscription = AppState.addEventListener('change', () => listener(getAppActivity()));
  return () => subscription.remove();
}
