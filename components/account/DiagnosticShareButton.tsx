/*
 * Prepares and shares a diagnostic report at the press of a button. The press binds a check to the
 * owner's account, which is asked before the work starts, handed on to the export, and asked again
 * before an error is shown.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';

/** Lets the rider send what the app noted about recording rides. */
export function DiagnosticShareButton({ ownerId }: { ownerId: string }) {
  const { busy, run } = useOneAtATime();
  const [error, setError] = useState('');

  const share = async () => {
    const isCurrent = whileAccount(ownerId);
    if (!isCurrent()) return;
    setError('');
    try {
      // Loaded at the press, so the screen doesn't carry the export code from the start. A failed
      // load ends in the same error text as a failed export.
      const { shareDiagnostics } = await import('@/lib/diagnostics/export');
      await shareDiagnostics(ownerId, isCurrent);
    } catch {
      if (isCurrent()) {
        setError('Не удалось подготовить или открыть отчёт. Попробуйте ещё раз.');
      }
    }
  };

  // The accessibility label stays the same while the title changes with `busy`.
  return (
    <View style={sheet.share}>
      <Text style={TYPE.caption}>
        Отчёт содержит события записи, модель телефона и настройки GPS. Координат, сообщений и
        номера телефона в нём нет. Выберите получателя в меню отправки.
      </Text>
      <Button
        title={busy ? 'Готовим отчёт…' : 'Отправить диагностику'}
        accessibilityLabel="Отправить диагностику"
        kind="secondary"
        icon="share"
        busy={busy}
        onPress={() => void run(share)}
      />
      <ErrorText text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  share: { gap: SPACE.m },
});
