/*
 * Offers the three sources an attachment can come from and reports the one pressed. It opens
 * nothing and doesn't close itself after a choice: the parent must do both.
 */
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { Sheet } from '@/components/ui/Sheet';

export type AttachmentSource = 'library' | 'camera' | 'location';

interface AttachmentSheetProps {
  /**
   * Gets 'location' as well, which leads to the map and not to a media picker, so the caller must
   * tell them apart.
   */
  onChoose: (source: AttachmentSource) => void;
  onClose: () => void;
}

export function AttachmentSheet({ onChoose, onClose }: AttachmentSheetProps) {
  return (
    <Sheet title="Прикрепить" backdropLabel="Закрыть вложения" onClose={onClose}>
      <ListPanel>
        <ListRow
          title="Фото и видео"
          icon="picture"
          opens={false}
          onPress={() => onChoose('library')}
        />
        <ListRow title="Камера" icon="camera" opens={false} onPress={() => onChoose('camera')} />
        <ListRow
          title="Метка на карте"
          icon="place"
          opens={false}
          onPress={() => onChoose('location')}
        />
      </ListPanel>
    </Sheet>
  );
}
