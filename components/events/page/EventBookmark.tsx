import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { getSocialAuthIdentity, useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { getMyEventIds, setEventBookmark } from '@/lib/events/eventBookmarks';
import { socialError, socialReadError } from '@/lib/events/socialError';

import { openSignIn } from './openSignIn';

/** Saves an event for oneself; a visitor signs in first. */
export function EventBookmark({ eventId }: { eventId: string }) {
  const identity = useSocialAuthIdentity();
  const [failure, setFailure] = useState('');
  const { busy, run } = useOneAtATime();
  const saved = useQuery(
    identity ? eventId : null,
    async (signal) => (await getMyEventIds(identity!, signal)).saved.includes(eventId),
    { anew: 'opening' },
  );

  const toggle = () =>
    run(async () => {
      setFailure('');
      try {
        if (!identity) {
          await openSignIn(eventId);
          return;
        }
        await setEventBookmark(eventId, !saved.data);
        if (getSocialAuthIdentity() === identity) saved.replace(!saved.data);
      } catch (error) {
        if (getSocialAuthIdentity() === identity) setFailure(socialError(error));
      }
    });
  const title = saved.isLoading
    ? 'Проверяем сохранение…'
    : busy
      ? 'Сохраняем…'
      : saved.data
        ? 'Сохранено · убрать'
        : 'Сохранить для себя';
  return (
    <View style={sheet.block}>
      <Button
        title={title}
        icon="bookmark"
        kind="secondary"
        busy={busy}
        disabled={saved.isLoading || identity === undefined}
        onPress={() => void toggle()}
      />
      <ErrorText text={failure || (saved.error ? socialReadError(saved.error) : '')} />
    </View>
  );
}

const sheet = StyleSheet.create({ block: { gap: SPACE.s } });
