import { PictureViewer } from '@/components/ui/PictureViewer';
import type { LayoutImage } from '@/lib/places/placeLayouts';

import { SchemaImage } from './SchemaImage';

interface SchemaViewerProps {
  image: LayoutImage;
  name: string;
  onClose: () => void;
}

/** A track's drawing over the whole screen, to be looked at closely. */
export function SchemaViewer({ image, name, onClose }: SchemaViewerProps) {
  return (
    <PictureViewer
      title={name}
      pictures={[
        {
          key: image.cacheKey,
          aspect: image.width / image.height,
          content: <SchemaImage image={image} name={name} fullSize />,
        },
      ]}
      closeText="Закрыть"
      closeLabel="Закрыть схему"
      zoomButtons={{
        less: 'Уменьшить схему',
        reset: 'Сбросить масштаб',
        more: 'Увеличить схему',
      }}
      hint="Увеличьте схему кнопкой + и прокручивайте, чтобы рассмотреть детали."
      onClose={onClose}
    />
  );
}
