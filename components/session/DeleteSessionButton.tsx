/*
 * Offers to delete a finished ride to the account that owns it, and renders nothing for anyone
 * else. A press opens a confirmation dialog, and the deletion runs through `run`, which also
 * supplies the busy state. The account is captured when the dialog opens and checked again before
 * the delete and after it, so an answer given under another account has no effect.
 */
import { Button } from '@/components/ui/Button';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { captureAccount } from '@/lib/account/accountGuard';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { ownWords } from '@/lib/backend/failureText';
import { deletePersonalSession } from '@/lib/db/deleteSession';
import type { LocalSession } from '@/lib/db/localSession';
import { showAlert } from '@/lib/platform/alerts';

interface DeleteSessionButtonProps {
  session: LocalSession;
  onDeleted: () => void;
}

export function DeleteSessionButton({ session, onDeleted }: DeleteSessionButtonProps) {
  const identity = useSocialAuthIdentity();
  const { busy, run } = useOneAtATime();
  // The check for an empty owner comes before the comparison, so a ride without an owner can't
  // match a missing identity.
  if (!session.finishedAt || !session.ownerId || session.ownerId !== identity) return null;

  const ask = () => {
    const account = captureAccount(identity);
    const remove = async () => {
      if (!account.isCurrent()) return;
      try {
        await deletePersonalSession(session);
        // The account may change while the delete is awaited. The page is then no longer this
        // rider's, so neither the callback nor the failure alert fires.
        if (account.isCurrent()) onDeleted();
      } catch (error) {
        if (account.isCurrent()) {
          showAlert('Не удалось удалить заезд', ownWords(error, 'Попробуйте ещё раз.'));
        }
      }
    };
    showAlert(
      'Удалить заезд?',
      'Поездка и её GPS-трек будут удалены из личной истории на всех устройствах. Без сети удаление отправится при подключении. Уже учтённые моточасы и исторические награды сохранятся. Восстановить заезд нельзя.',
      [
        { text: 'Оставить', style: 'cancel' },
        { text: 'Удалить', style: 'destructive', onPress: () => void run(remove) },
      ],
    );
  };

  return (
    <Button
      kind="danger"
      icon="delete"
      title={busy ? 'Удаляем…' : 'Удалить заезд'}
      accessibilityLabel="Удалить заезд"
      busy={busy}
      onPress={ask}
    />
  );
}
