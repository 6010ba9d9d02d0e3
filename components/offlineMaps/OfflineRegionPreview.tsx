import { Text } from 'react-native';

import { Camera } from '@/components/map/Camera';
import { LineLayer } from '@/components/map/LineLayer';
import { ShapeSource } from '@/components/map/ShapeSource';
import { useMapLoading } from '@/components/map/useMapLoading';
import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MapBounds } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import { regionDimensions } from '@/lib/offlineMaps/region';

import { RegionMapPage } from './RegionMapPage';

/** What a map needs to know of a stored region. */
export interface RegionPreview {
  label: string;
  bounds: MapBounds;
  styleURL: string | null;
}

const AIR = { paddingTop: 24, paddingBottom: 24, paddingLeft: 24, paddingRight: 24 };

/** Where a stored region ends. */
export function OfflineRegionPreview(props: RegionPreview & { onClose: () => void }) {
  const { label, bounds, onClose } = props;
  const styleURL = props.styleURL ?? STYLE_URLS.offroad;
  const loading = useMapLoading(styleURL);
  const { ne, sw } = bounds;
  return (
    <RegionMapPage
      title={label}
      text="Оранжевая граница — сохранённая область."
      onBack={onClose}
      styleURL={styleURL}
      loading={loading}
      options={<Text style={TYPE.strong}>{regionDimensions(bounds)}</Text>}
    >
      <Camera defaultSettings={{ bounds, padding: AIR }} />
      <ShapeSource
        id="offline-boundary"
        shape={{ type: 'LineString', coordinates: [sw, [ne[0], sw[1]], ne, [sw[0], ne[1]], sw] }}
      >
        <LineLayer id="offline-boundary-line" style={{ lineColor: COLORS.accent, lineWidth: 3 }} />
      </ShapeSource>
    </RegionMapPage>
  );
}
