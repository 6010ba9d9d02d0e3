import { Redirect } from 'expo-router';

/** An address of its own for the seller's part of the tab. */
export function MineScreen() {
  return <Redirect href={{ pathname: '/(tabs)/classifieds', params: { section: 'mine' } }} />;
}
