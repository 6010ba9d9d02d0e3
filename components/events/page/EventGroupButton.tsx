import { router } from 'expo-router';

import { Button } from '@/components/ui/Button';

/** To the riders of an event on the map. */
export function EventGroupButton({ eventId }: { eventId: string }) {
  return (
    <Button
      title="Участники покатушки и геопозиция"
      icon="riders"
      kind="secondary"
      onPress={() => router.push({ pathname: '/recording/group', params: { eventId } })}
    />
  );
}
