import { useFocusEffect, type Href } from 'expo-router';
import { useCallback } from 'react';

import { replaceWithTab } from './tabVisit';

/** A page that is only an address of something in a tab. */
export function TabRedirect({ href }: { href: Href }) {
  useFocusEffect(useCallback(() => replaceWithTab(href), [href]));
  return null;
}
