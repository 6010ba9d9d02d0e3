import { Text } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { useEventHomeArea } from '@/lib/events/homeAreaState';
import { retryHomeAreaSync, useEventHomeAreaLifecycle } from '@/lib/events/homeAreaStore';

/** Keeps the home area current, and says what stands in the way of it. */
export function NotificationZoneSync({ owner }: { owner: string }) {
  useEventHomeAreaLifecycle(owner);
  const { ownerId, storageError, pendingSync, syncing } = useEventHomeArea();
  if (ownerId !== owner || !(storageError || pendingSync)) return null;
  return (
    <Card>
      {storageError ? (
        <ErrorText text="Не удалось прочитать место на устройстве. Попробуйте выбрать его заново." />
      ) : null}
      {pendingSync ? (
        <>
          <Text style={styles.text}>
            Место сохранено на устройстве. Уведомления используют прежнее место, пока не завершится
            синхронизация.
          </Text>
          <Button
            title={syncing ? 'Синхронизируем…' : 'Повторить синхронизацию'}
            kind="secondary"
            busy={syncing}
            onPress={() => void retryHomeAreaSync()}
          />
        </>
      ) : null}
    </Card>
  );
}
