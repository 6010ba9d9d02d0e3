import { useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { HeaderButton } from '@/components/header/HeaderButton';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { OPACITY, RADIUS, SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { LayoutImage } from '@/lib/places/placeLayouts';

import { SchemaImage } from './SchemaImage';

interface SchemaViewerProps {
  image: LayoutImage;
  name: string;
  onClose: () => void;
}

const MOST_ZOOM = 4;

/** A track's drawing over the whole screen, to be looked at closely. */
export function SchemaViewer({ image, name, onClose }: SchemaViewerProps) {
  const insets = useSafeAreaInsets();
  const [zoom, setZoom] = useState(1);
  return (
    <OverlayModal
      motion="fade"
      backdropColor={COLORS.background}
      supportedOrientations={['portrait', 'landscape']}
      onRequestClose={onClose}
    >
      <View
        accessibilityViewIsModal
        style={[sheet.screen, { paddingTop: insets.top, paddingBottom: insets.bottom }]}
      >
        <View style={sheet.bar}>
          <Text numberOfLines={1} style={sheet.title}>
            {name}
          </Text>
          <HeaderButton label="Закрыть схему" icon="close" onPress={onClose} />
        </View>
        <Viewport image={image} name={name} zoom={zoom} />
        <View style={sheet.controls}>
          <ZoomButton
            text="−"
            label="Уменьшить схему"
            disabled={zoom === 1}
            onPress={() => setZoom(zoom - 1)}
          />
          <ZoomButton text={`${zoom}×`} label="Сбросить масштаб" onPress={() => setZoom(1)} />
          <ZoomButton
            text="+"
            label="Увеличить схему"
            disabled={zoom === MOST_ZOOM}
            onPress={() => setZoom(zoom + 1)}
          />
        </View>
        <Text style={sheet.hint}>
          Увеличьте схему кнопкой + и прокручивайте, чтобы рассмотреть детали.
        </Text>
      </View>
    </OverlayModal>
  );
}

function Viewport({ image, name, zoom }: Omit<SchemaViewerProps, 'onClose'> & { zoom: number }) {
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 });
  const across = useRef<ScrollView>(null);
  const down = useRef<ScrollView>(null);
  const scale = Math.min(width / image.width, height / image.height) * zoom;
  const drawn = { width: image.width * scale, height: image.height * scale };
  const area = { width: Math.max(width, drawn.width), height: Math.max(height, drawn.height) };

  // Each step keeps the middle of the drawing in the middle of the screen.
  const centre = () => {
    across.current?.scrollTo({ x: (area.width - width) / 2, animated: false });
    down.current?.scrollTo({ y: (area.height - height) / 2, animated: false });
  };
  return (
    <View
      style={sheet.viewport}
      onLayout={({ nativeEvent: { layout } }) =>
        setSize({ width: layout.width, height: layout.height })
      }
    >
      {width > 0 && height > 0 ? (
        <ScrollView
          ref={across}
          horizontal
          nestedScrollEnabled
          bounces={false}
          onContentSizeChange={centre}
        >
          <ScrollView
            ref={down}
            nestedScrollEnabled
            bounces={false}
            onContentSizeChange={centre}
            style={{ width: area.width, height }}
          >
            <View style={[sheet.area, area]}>
              <View style={drawn}>
                <SchemaImage image={image} name={name} />
              </View>
            </View>
          </ScrollView>
        </ScrollView>
      ) : null}
    </View>
  );
}

interface ZoomButtonProps {
  text: string;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

function ZoomButton({ text, label, disabled = false, onPress }: ZoomButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityState={{ disabled }}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        sheet.zoom,
        pressed && { opacity: OPACITY.pressed },
        disabled && { opacity: OPACITY.disabled },
      ]}
    >
      <Text style={[TYPE.section, TABULAR]}>{text}</Text>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1 },
  bar: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, paddingHorizontal: SPACE.l },
  title: { ...TYPE.title, flex: 1 },
  viewport: { flex: 1 },
  area: { alignItems: 'center', justifyContent: 'center' },
  controls: { flexDirection: 'row', justifyContent: 'center', gap: SPACE.m, paddingTop: SPACE.m },
  zoom: {
    minWidth: 64,
    minHeight: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
  hint: { ...TYPE.caption, textAlign: 'center', padding: SPACE.m },
});
