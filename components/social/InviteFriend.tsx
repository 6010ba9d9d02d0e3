import { useState } from 'react';

import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { shareText } from '@/lib/platform/share';
import { getAppInviteShareContent } from '@/lib/social/appInvite';

/** Sends the way to the app to somebody who doesn't have it yet. */
export function InviteFriend() {
  const [error, setError] = useState('');
  const invite = () => {
    setError('');
    shareText(getAppInviteShareContent().message).catch(() =>
      setError('Не удалось открыть меню приглашения. Попробуйте ещё раз.'),
    );
  };
  return (
    <>
      <Action title="Пригласить друга" onPress={invite} />
      <ErrorText text={error} />
    </>
  );
}
