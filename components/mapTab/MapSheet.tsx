import { useEffect } from 'react';
import { Keyboard } from 'react-native';

import { Sheet, type SheetProps } from '@/components/ui/Sheet';
import { SPACE } from '@/components/ui/tokens';
import { useMapLayout } from '@/lib/map/mapLayout';

type MapSheetProps = Pick<
  SheetProps,
  | 'title'
  | 'onClose'
  | 'closeLabel'
  | 'backdropLabel'
  | 'children'
  | 'footer'
  | 'scroll'
  | 'maxHeight'
>;

/** The sheet of the map tab: from below, in landscape beside the map. */
export function MapSheet({
  title,
  closeLabel = `Закрыть ${title.toLocaleLowerCase('ru-RU')}`,
  backdropLabel = 'Закрыть панель карты',
  maxHeight = 88,
  ...sheet
}: MapSheetProps) {
  const { mapPanelWidth } = useMapLayout();
  useEffect(() => Keyboard.dismiss(), []);
  return (
    <Sheet
      {...sheet}
      title={title}
      closeLabel={closeLabel}
      backdropLabel={backdropLabel}
      motion="fade"
      maxHeight={maxHeight}
      above={SPACE.m}
      beside={mapPanelWidth}
    />
  );
}
