import type { StoreApi } from 'zustand/vanilla';

import { useAuthStore } from '@/lib/account/authStore';
import type { Motorcycle } from '@/lib/garage/motorcycle';
import { randomUuid } from '@/lib/platform/crypto';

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

  return {
    addMotorcycle(): void {
      changeList((motorcycles) => [
        ...motorcycles,
        {
          id: randomUuid(),
          profile_id: owner,
          brand: '',
          model: '',
          engine_kind: 'combustion',
          engine_cc: 0,
          is_primary: motorcycles.length === 0,
          photo_url: null,
          created_at: new Date().toISOString(),
        },
      ]);
    },

    discardMotorcycle(id: string): void {
      changeList((motorcycles) => motorcycles.filter((motorcycle) => motorcycle.id !== id));
    },

    /** After a card's save, which may have taken the mark of the primary one from another. */
    async refreshMotorcycles(): Promise<void> {
      try {
        await useAuthStore.getState().fetchMotorcycles();
      } catch {
        setState({
          status: 'Мотоцикл сохранён. Не удалось обновить список; откройте профиль заново',
        });
        return;
      }
      if (!isCurrent()) return;
      const stored = new Map(
        useAuthStore.getState().motorcycles.map((motorcycle) => [motorcycle.id, motorcycle]),
      );
      changeList((motorcycles) =>
        motorcycles.map((motorcycle) => stored.get(motorcycle.id) ?? motorcycle),
      );
    },
  };
}
