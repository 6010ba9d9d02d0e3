import { Sheet, type SheetProps } from '@/components/ui/Sheet';
import { useMapLayout } from '@/lib/map/mapLayout';

interface RideSheetProps extends Pick<
  SheetProps,
  | 'title'
  | 'onClose'
  | 'children'
  | 'footer'
  | 'scroll'
  | 'avoidKeyboard'
  | 'maxHeight'
  | 'onDismiss'
  | 'contentKey'
  | 'bodyRef'
> {
  visible: boolean;
}

/** The sheet of all ride screens: at the bottom, in landscape at the right beside the map. */
export function RideSheet({ maxHeight = 90, ...sheet }: RideSheetProps) {
  const { width } = useMapLayout();
  return (
    <Sheet
      {...sheet}
      maxHeight={maxHeight}
      above={20}
      beside={Math.min(420, width * 0.6)}
      closeLabel="Закрыть"
      backdropLabel="Закрыть окно"
    />
  );
}
