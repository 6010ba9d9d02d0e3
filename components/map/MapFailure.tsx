import { Notice } from '@/components/ui/Notice';

/** What every map says that can't load; its own lines and markers may be there all the same. */
export function MapFailure({ onRetry }: { onRetry: () => void }) {
  return (
    <Notice
      icon="offline"
      text="Карта не загрузилась"
      action={{ title: 'Повторить', onPress: onRetry }}
    />
  );
}
