import { useRoute } from 'expo-router';
import { useCallback, useEffect, useState, type SetStateAction } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

import { useSocialAuthEpoch } from '@/lib/account/identity';

import { openEditor, showEditor, type Editor } from './editors';

/**
 * The one editor of what the key names, whichever pages show it. It outlives them as long as
 * something is on its way, and belongs to the account that is signed in.
 */
export function useEditor<Kind extends Editor>(key: string, create: () => Kind): Kind {
  const scope = `${useSocialAuthEpoch()} ${key}`;
  const open = () => ({ scope, editor: openEditor(scope, create) });
  const [opened, setOpened] = useState(open);
  const shown = opened.scope === scope ? opened : open();
  if (shown !== opened) setOpened(shown);
  const { editor } = shown;
  useEffect(() => showEditor(scope, editor), [scope, editor]);
  return editor;
}

/**
 * `useState` for a form that begins anew with each page that opens it: what was typed is still there
 * when the page had to close for a look at a tab. The name tells the forms of a page apart.
 */
export function useWritten<Value>(name: string, initial: () => Value) {
  const { key } = useRoute();
  const { store } = useEditor(`${key} ${name}`, () => ({ store: createStore(initial) }));
  const write = useCallback(
    (next: SetStateAction<Value>) => store.setState(next as Value, true),
    [store],
  );
  return [useStore(store), write] as const;
}
