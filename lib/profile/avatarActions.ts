/*
 * Picks, uploads, saves and removes a rider's avatar for the profile editor, and shows the
 * progress in the editor's store. Both actions go through run, which admits one piece of work at a
 * time and turns a thrown error into a notice. Both save the address through persistAvatar, which
 * writes to the server first and changes the form only after that.
 */
import type { StoreApi } from 'zustand/vanilla';

import { failureText, WHILE_SUSPENDED } from '@/lib/backend/failureText';
import { pickRiderPhoto, uploadRiderPhoto } from '@/lib/photos/riderPhoto';
import { useAuthStore } from '@/lib/signIn/authStore';
import { saveRiderAvatar } from '@/lib/social/riderApi';

import type { ProfileEditorState } from './profileEditor';

export interface AvatarWork {
  avatarBusy: boolean;
  avatarNotice: string;
  avatarFailed: boolean;
}

export const NO_AVATAR_WORK: AvatarWork = {
  avatarBusy: false,
  avatarNotice: '',
  avatarFailed: false,
};

const PICK_FAILED =
  'Не удалось открыть или обработать фото. Попробуйте выбрать другое изображение.';
const UPLOAD_FAILED = 'Не удалось загрузить фото. Проверьте подключение и повторите.';
const STORE_FAILED = 'Фото загрузилось, но сохранить его в профиле не удалось. Повторите попытку.';
const REMOVE_FAILED = 'Не удалось убрать аватар. Попробуйте ещё раз.';

/** The photo is saved at once, apart from the texts. */
export function createAvatarActions(
  owner: string,
  isCurrent: () => boolean,
  { getState, setState }: StoreApi<ProfileEditorState>,
) {
  async function persistAvatar(url: string | null): Promise<void> {
    await saveRiderAvatar(owner, url);
    const { form } = getState();
    if (!isCurrent() || !form) return;
    setState({ form: { ...form, avatar_url: url }, avatarNotice: 'Аватар сохранён' });
    // The avatar is saved by now, so a failed fetchProfile only changes the notice; let through,
    // it would reach run and count as a failed save.
    await useAuthStore
      .getState()
      .fetchProfile()
      .catch(() =>
        setState({ avatarNotice: 'Аватар сохранён. Не удалось обновить профиль на экране.' }),
      );
  }

  /** One at a time; `failure` names the step that the work has come to. */
  async function run(work: () => Promise<void>, failure: () => string): Promise<void> {
    // Nothing is awaited between this check and the setState below, so a second call finds
    // avatarBusy set.
    if (getState().avatarBusy) return;
    setState({ avatarBusy: true, avatarNotice: '', avatarFailed: false });
    try {
      await work();
    } catch (error) {
      const avatarNotice = failureText(error, [WHILE_SUSPENDED], failure());
      setState({ avatarNotice, avatarFailed: true });
    }
    setState({ avatarBusy: false });
  }

  return {
    pickAvatar(): Promise<void> {
      // Read only when something throws: an error in uploadRiderPhoto passes UPLOAD_FAILED to
      // failureText, one in saveRiderAvatar passes STORE_FAILED.
      let failure = PICK_FAILED;
      return run(
        async () => {
          const photo = await pickRiderPhoto('avatar');
          if (!photo) return;
          failure = UPLOAD_FAILED;
          setState({ avatarNotice: 'Загружаем аватар…' });
          const url = await uploadRiderPhoto(owner, photo);
          // The account may have changed during the upload; the address then isn't saved.
          if (!isCurrent()) return;
          failure = STORE_FAILED;
          await persistAvatar(url);
        },
        () => failure,
      );
    },

    removeAvatar(): Promise<void> {
      return run(
        async () => {
          setState({ avatarNotice: 'Убираем аватар…' });
          await persistAvatar(null);
        },
        () => REMOVE_FAILED,
      );
    },
  };
}
