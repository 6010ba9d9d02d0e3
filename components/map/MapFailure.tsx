import { Notice } from '@/components/ui/Notice';

interface MapFailureProps {
  /** Where the map itself is what the rider came for, and there is more to say. */
  text?: string;
  onRetry: () => void;
}

/** What every map says that can't load; its own lines and markers may be there all the same. */
export function MapFailure({ text = 'Карта не загрузилась', onRetry }: MapFailureProps) {
  return (
    <Notice
      icon="offline"
      text={text}
      action={{
        title: 'Повторить',
        accessibilityLabel: 'Повторить загрузку карты',
        onPress: onRetry,
      }}
    />
  );
}
