import { useRoute } from 'expo-router';
import { useCallback, useEffect, useEffectEvent, useState, type SetStateAction } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

import { useSocialAuthEpoch } from '@/lib/account/identity';

import { keepEditors, openEditor, showEditor, type Editor } from './editors';
import { isSame, rebase } from './rebase';

/**
 * The one editor of what the key names, whichever pages show it. It outlives them as long as
 * something is on its way, and belongs to the account that is signed in.
 */
export function useEditor<Kind extends Editor>(key: string, create: () => Kind): Kind {
  const scope = `${useSocialAuthEpoch()} ${key}`;
  const { key: page } = useRoute();
  const open = () => ({ scope, editor: openEditor(scope, create, page) });
  const [opened, setOpened] = useState(open);
  const shown = opened.scope === scope ? opened : open();
  if (shown !== opened) setOpened(shown);
  const { editor } = shown;
  useEffect(() => showEditor(scope, editor), [scope, editor]);
  return editor;
}

/**
 * `useState` for a form that begins anew with each page that opens it: what was typed is still there
 * when the page had to close for a look at a tab. The name tells the forms of a page apart. Also tells
 * whether the rider has changed anything.
 */
export function useWritten<Value>(name: string, initial: () => Value) {
  const { key } = useRoute();
  const { store } = useEditor(`${key} ${name}`, () => ({ store: createStore(initial) }));
  const write = useCallback(
    (next: SetStateAction<Value>) => store.setState(next as Value, true),
    [store],
  );
  const written = useStore(store);
  return [written, write, !isSame(written, store.getInitialState())] as const;
}

/**
 * A written form that begins with what the server has. When that is another `version`, what the
 * rider has changed stays, see `rebase`.
 */
export function useWrittenOver<Form extends object>(
  name: string,
  current: () => Form,
  version: unknown,
  together?: readonly (readonly (keyof Form)[])[],
) {
  const begin = () => {
    const base = current();
    return { form: base, base };
  };
  const [{ form, base: begun }, setWritten] = useWritten(name, begin);
  const renew = useEffectEvent(() =>
    setWritten((written) => {
      const { base } = begin();
      return { form: rebase(written.form, written.base, base, together), base };
    }),
  );
  useEffect(() => renew(), [version]);
  const write = (next: Form) => setWritten((written) => ({ ...written, form: next }));
  return [form, write, !isSame(form, begun)] as const;
}

/** For a page whose forms close while it is read anew: what was typed into them stays with the page. */
export function useKeepWritten(): void {
  const { key } = useRoute();
  const epoch = useSocialAuthEpoch();
  useEffect(() => keepEditors(`${epoch} ${key} `), [epoch, key]);
}
