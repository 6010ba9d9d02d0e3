import { BackHandler } from 'react-native';

/** The phone tells an open window itself that its rider wants to go back. */
export function closeOnBack(_close: () => void): () => void {
  return () => {};
}

/** Calls `back` in place of leaving the page, as long as the page is the one that is seen. */
export function stepBackOnBack(back: () => void): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
    back();
    return true;
  });
  return () => subscription.remove();
}

/** The router knows all pages, and where each of them leads back to. */
export const hasEarlierPage = () => false;
export const leavePage = () => {};
