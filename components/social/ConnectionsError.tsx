import { Action } from '@/components/ui/Action';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import type { Connections } from '@/lib/social/useConnections';

/** Why friends and requests are old, or what an action on one of them has failed by. */
export function ConnectionsError({ connections: { error, retry } }: { connections: Connections }) {
  if (!error) return null;
  return (
    <Card>
      <ErrorText text={error} />
      <Action title="Повторить обновление связей" onPress={() => void retry()} />
    </Card>
  );
}
