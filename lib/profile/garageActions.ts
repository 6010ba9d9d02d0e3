import type { StoreApi } from 'zustand/vanilla';

import { blankMotorcycle } from '@/lib/motorcycles/blankMotorcycle';
import { type Motorcycle, ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { useAuthStore } from '@/lib/signIn/authStore';

import type { ProfileEditorState } from './profileEditor';

/** A card that was added and not filled in yet. */
export function isBlankMotorcycle({ brand, model, engine_cc }: Motorcycle): boolean {
  return !brand && !model && !engine_cc;
}

/** The list of motorcycles; each card saves its own. */
export function createGarageActions(
  owner: string,
  isCurrent: () => boolean,
  { getState, setState }: StoreApi<ProfileEditorState>,
) {
  function changeList(change: (motorcycles: Motorcycle[]) => Motorcycle[]): void {
    const { form } = getState();
    if (form) setState({ form: { ...form, motorcycles: change(form.motorcycles) } });
  }

  const storedMotorcycles = () => ownMotorcycles(useAuthStore.getState().motorcycles, owner);

  /** Takes over the stored list; cards that were only added stay. */
  function adoptStored(): void {
    if (!isCurrent()) return;
    const stored = storedMotorcycles();
    changeList((listed) => [
      ...listed.flatMap((motorcycle) => {
        const current = stored.find(({ id }) => id === motorcycle.id);
        return current ?? (isBlankMotorcycle(motorcycle) ? motorcycle : []);
      }),
      ...stored.filter(({ id }) => !listed.some((motorcycle) => motorcycle.id === id)),
    ]);
  }

  return {
    addMotorcycle(): void {
      changeList((motorcycles) => [
        ...motorcycles,
        blankMotorcycle(owner, motorcycles.length === 0),
      ]);
    },

    discardMotorcycle(id: string): void {
      changeList((motorcycles) => motorcycles.filter((motorcycle) => motorcycle.id !== id));
    },

    /** The garage behind the editor changes the list as well. Returns the end of it. */
    followMotorcycles(): () => void {
      return useAuthStore.subscribe((state, previous) => {
        if (state.motorcycles !== previous.motorcycles) adoptStored();
      });
    },

    /** After a card's save, which may have taken the mark of the primary one from another. */
    async refreshMotorcycles(): Promise<void> {
      const before = useAuthStore.getState().motorcycles;
      await useAuthStore
        .getState()
        .fetchMotorcycles()
        .catch(() => {});
      // A failed read leaves the old list.
      if (isCurrent() && useAuthStore.getState().motorcycles === before) {
        setState({
          status: 'Мотоцикл сохранён. Не удалось обновить список; откройте профиль заново',
        });
      }
    },
  };
}
