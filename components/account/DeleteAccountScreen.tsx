/*
 * Explains what deleting an account means and sends the request once the rider has confirmed it.
 * `AccountGate` supplies the account id, the button opens a question, and only its destructive
 * answer starts `request`. A check bound to the account travels along that path, so an answer
 * given late can't act for another account.
 */
import { useState } from 'react';
import { ScrollView, Text } from 'react-native';

import { AccountGate } from '@/components/ui/AccountGate';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { whileAccount } from '@/lib/account/accountGuard';
import { showAlert } from '@/lib/platform/alerts';
import { requestAccountDeletion } from '@/lib/safety/requestAccountDeletion';

/**
 * Each text is also its React key, so no two may be the same.
 */
const TEXTS = [
  'Удаление аккаунта и связанных личных данных выполняется автоматически после подтверждения.',
  'Доступ к аккаунту закроется. Будут удалены личные заезды, GPS, гараж, файлы и сообщения, включая несинхронизированные данные этого устройства. Чужие сообщения сохранятся с обезличенным собеседником. При временном сбое сервер продолжит удаление автоматически.',
  'Сведения, которые необходимо сохранять по закону, остаются в закрытом архиве на применимый срок. Для переписки при применимости обязанностей ОРИ содержание хранится 6 месяцев, предусмотренные сведения 3 года. Они не используются для продолжения общения.',
];

export function DeleteAccountScreen() {
  return (
    <AccountGate title="Удаление аккаунта">
      {(accountId) => <DeletionRequest key={accountId} accountId={accountId} />}
    </AccountGate>
  );
}

/**
 * The parent uses the account id as key, so a change of account mounts this anew and no error text
 * carries over.
 */
function DeletionRequest({ accountId }: { accountId: string }) {
  const pageEnd = usePageEnd();
  const { busy, run } = useOneAtATime();
  const [error, setError] = useState('');

  const request = async (isCurrent: () => boolean) => {
    // The account may have changed while the question stood open.
    if (!isCurrent()) return;
    setError('');
    try {
      // From here on the account is signed out, and this screen goes with it.
      await requestAccountDeletion();
      // Shown without asking `isCurrent`: the account is already signed out at this point, and the
      // rider should still learn the outcome.
      showAlert(
        'Удаление аккаунта принято',
        'Доступ закрыт, данные аккаунта удалены с этого устройства.',
      );
    } catch {
      // After a change of account the failure no longer concerns whoever is looking.
      if (isCurrent()) {
        setError('Не удалось подтвердить запрос. Проверьте подключение и повторите.');
      }
    }
  };

  const confirm = () => {
    // Taken when the question opens, not when it is answered; otherwise it would be bound to the
    // moment of the press and miss a change in between.
    const isCurrent = whileAccount(accountId);
    showAlert(
      'Запросить удаление аккаунта?',
      'Аккаунт, личные данные и несинхронизированные заезды будут удалены без возможности отмены. Продолжить?',
      [
        { text: 'Отмена', style: 'cancel' },
        {
          text: 'Запросить удаление',
          style: 'destructive',
          // `request` catches a failed deletion itself, so the promise can be dropped.
          onPress: () => void run(() => request(isCurrent)),
        },
      ],
    );
  };

  return (
    <ScrollView style={styles.screen} contentContainerStyle={[styles.content, pageEnd]}>
      {TEXTS.map((text) => (
        <Text key={text} style={styles.text}>
          {text}
        </Text>
      ))}
      <ErrorText urgent text={error} />
      <Button
        title={busy ? 'Регистрируем запрос…' : 'Запросить удаление аккаунта'}
        kind="danger"
        busy={busy}
        onPress={confirm}
      />
    </ScrollView>
  );
}
