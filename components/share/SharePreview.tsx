import type { Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import type Svg from 'react-native-svg';

import type { MapViewRef } from '@/components/map/mapProps';
import { RADIUS } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useWindowSize } from '@/lib/platform/windowSize';
import { SHARE_HEIGHT, SHARE_WIDTH, shareCardLayout } from '@/lib/share/shareCard';
import type { ShareCardLabels } from '@/lib/share/shareCardLabels';
import type { ShareRoute } from '@/lib/share/shareRoute';

import { RideShareCard } from './RideShareCard';
import { ShareMap } from './ShareMap';
import type { ShareEditor } from './useShareEditor';

interface SharePreviewProps {
  map: Ref<MapViewRef>;
  card: Ref<Svg>;
  editor: ShareEditor;
  route: ShareRoute;
  labels: ShareCardLabels;
}

/** The card as it will be sent. Until there is a snapshot, a live map lies in its place. */
export function SharePreview({ map, card, editor, route, labels }: SharePreviewProps) {
  const window = useWindowSize();
  const { format, photo, snapshot } = editor;
  const width = Math.max(200, Math.min(400, window.width - 40));
  const scale = width / SHARE_WIDTH;
  const box = shareCardLayout(format, !!photo).map;
  return (
    <View style={[sheet.frame, { width, height: SHARE_HEIGHT[format] * scale }]}>
      <View pointerEvents="none">
        <RideShareCard
          ref={card}
          width={width}
          format={format}
          labels={labels}
          mapUri={snapshot}
          photoUri={photo}
          onMapImageLoaded={editor.noteCardReady}
        />
      </View>
      {snapshot ? null : (
        <View
          style={[
            sheet.map,
            {
              left: box.x * scale,
              top: box.y * scale,
              width: box.width * scale,
              height: box.height * scale,
              borderRadius: 24 * scale,
            },
          ]}
        >
          <ShareMap
            key={editor.mapNumber}
            ref={map}
            route={route}
            height={box.height * scale}
            isLocked={editor.isBusy}
            onReadyChange={editor.noteMapReady}
            onError={editor.noteMapError}
          />
        </View>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  frame: { alignSelf: 'center', borderRadius: RADIUS.card, overflow: 'hidden' },
  map: { position: 'absolute', overflow: 'hidden', backgroundColor: COLORS.surface },
});
