import { CommonActions, type NavigationState } from 'expo-router/react-navigation';

const TABS = '(tabs)';

/**
 * Brings the root stack to the tabs with the notifications above them; null when it is so already.
 * The bell stands on every screen: without this, the way back would lead through all of them.
 */
export function inboxHistoryReset(state: NavigationState | undefined) {
  const inbox = state?.routes[state.index];
  if (!state || inbox?.name !== 'notifications') return null;
  const [first, second, ...others] = state.routes;
  if (first?.name === TABS && second === inbox && others.length === 0) return null;
  const tabs = state.routes.find(({ name }) => name === TABS) ?? {
    name: TABS,
    key: `home-${inbox.key}`,
  };
  return CommonActions.reset({ ...state, index: 1, routes: [tabs, inbox] });
}
