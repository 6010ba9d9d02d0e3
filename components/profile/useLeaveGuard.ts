import { useLeaveQuestion } from '@/components/ui/useLeaveQuestion';
import { showAlert } from '@/lib/platform/alerts';
import type { ProfileEditor } from '@/lib/profile/profileEditor';

/** Asks before the editor is left with changes that haven't arrived yet. */
export function useLeaveGuard(editor: ProfileEditor, unsaved: boolean): void {
  useLeaveQuestion(unsaved, (leave) => {
    // After a sign-out there is nobody to ask; the draft stays on the device.
    if (!editor.isCurrent()) return leave();
    showAlert(
      'Изменения ещё не сохранены',
      'Можно продолжить редактирование или выйти, сохранив черновик на этом устройстве.',
      [
        { text: 'Продолжить редактирование', style: 'cancel' },
        {
          text: 'Выйти с черновиком',
          onPress: () =>
            void editor.leaveWithDraft().then((kept) => {
              if (kept) return leave();
              showAlert(
                'Не удалось сохранить черновик',
                'Останьтесь в редакторе и повторите сохранение.',
              );
            }),
        },
      ],
    );
  });
}
