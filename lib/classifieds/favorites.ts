import { createStore } from 'zustand/vanilla';

import { getSocialAuthEpoch } from '@/lib/account/identity';
import { keyValue } from '@/lib/platform/keyValue';

import { sameAccount } from './classifiedsAccess';

/** What was saved, the oldest first. Fails for anything that isn't a list of ids. */
export function parseIds(value: string | null): string[] {
  if (!value) return [];
  let ids: unknown;
  try {
    ids = JSON.parse(value);
  } catch {
    ids = null;
  }
  if (Array.isArray(ids) && ids.every((id) => typeof id === 'string')) return ids;
  throw new Error('Некорректное избранное.');
}

/** The listings that an account has saved. They stay on this device. */
export function createListingFavorites(owner: string) {
  const key = `classifieds:favorites:${owner}`;
  const epoch = getSocialAuthEpoch();
  const store = createStore(() => ({ ids: [] as string[], error: '' }));

  const reload = () => {
    if (!sameAccount(owner, epoch)) return;
    try {
      const ids = parseIds(keyValue.getItemSync(key));
      // The same list stays the same object: the saved feed would load anew otherwise.
      const isSame = JSON.stringify(ids) === JSON.stringify(store.getState().ids);
      store.setState(isSame ? { error: '' } : { ids, error: '' });
    } catch {
      store.setState({ ids: [], error: 'Не удалось прочитать избранное на устройстве.' });
    }
  };
  reload();
  return {
    store,
    reload,
    toggle(id: string) {
      if (!sameAccount(owner, epoch)) return;
      try {
        // Another screen may have saved something since.
        const stored = parseIds(keyValue.getItemSync(key));
        const ids = stored.includes(id) ? stored.filter((other) => other !== id) : [...stored, id];
        keyValue.setItemSync(key, JSON.stringify(ids));
        store.setState({ ids, error: '' });
      } catch {
        store.setState({ error: 'Не удалось сохранить избранное на устройстве.' });
      }
    },
  };
}
