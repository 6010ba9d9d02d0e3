import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { HeaderButton } from '@/components/header/HeaderButton';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapFailure } from '@/components/map/MapFailure';
import type { MapViewProps } from '@/components/map/mapProps';
import { MapView } from '@/components/map/MapView';
import type { MapLoading } from '@/components/map/useMapLoading';
import { KeyboardForm } from '@/components/ui/keyboard';
import { RADIUS, SCREEN_EDGE, SPACE, TYPE } from '@/components/ui/tokens';
import { useStepBack } from '@/components/ui/useCloseOnBack';
import { COLORS } from '@/lib/config/palette';
import { useMapLayout } from '@/lib/map/mapLayout';

interface RegionMapPageProps extends Pick<MapViewProps, 'onCameraChanged' | 'onMapIdle'> {
  title: string;
  text: string;
  onBack: () => void;
  /** Something is on its way that has to end here. */
  locked?: boolean;
  styleURL: string;
  loading: MapLoading;
  /** The frame is what the rider chooses. */
  choosing?: boolean;
  /** On the map. */
  children: ReactNode;
  /** Below the map, in landscape beside it. */
  options: ReactNode;
  footer?: ReactNode;
}

/** A framed map that shows the region to store, or one that is stored. */
export function RegionMapPage({
  title,
  text,
  onBack,
  locked = false,
  styleURL,
  loading,
  choosing = false,
  children,
  options,
  footer,
  ...events
}: RegionMapPageProps) {
  const insets = useSafeAreaInsets();
  const { landscape, mapPanelWidth, height } = useMapLayout();
  useStepBack(true, () => {
    if (!locked) onBack();
  });
  return (
    <View
      style={[
        sheet.page,
        {
          paddingTop: insets.top,
          paddingBottom: Math.max(insets.bottom, SPACE.m),
          paddingLeft: insets.left,
          paddingRight: insets.right,
        },
      ]}
    >
      <View style={sheet.header}>
        <HeaderButton icon="back" label="Назад" disabled={locked} onPress={onBack} />
        <View style={sheet.fill}>
          <Text accessibilityRole="header" numberOfLines={2} style={TYPE.section}>
            {title}
          </Text>
          <Text style={TYPE.caption}>{text}</Text>
        </View>
      </View>
      <View style={[sheet.fill, landscape && sheet.beside]}>
        <View style={[sheet.frame, choosing && sheet.choosing]}>
          <MapView
            key={loading.attempt}
            styleURL={styleURL}
            rotateEnabled={false}
            pitchEnabled={false}
            accessibilityLabel="Карта области"
            style={StyleSheet.absoluteFill}
            {...loading.events}
            {...events}
          >
            <MapAppearance styleURL={styleURL} />
            {children}
          </MapView>
          {loading.hasFailed ? (
            <View style={sheet.over}>
              <MapFailure
                text="Карта не загрузилась. Проверьте интернет."
                onRetry={loading.retry}
              />
            </View>
          ) : loading.hasStyle ? null : (
            <View style={[sheet.over, sheet.waiting]}>
              <ActivityIndicator color={COLORS.accent} />
              <Text style={TYPE.body}>Загружаем карту…</Text>
            </View>
          )}
        </View>
        <View style={landscape && { width: mapPanelWidth }}>
          {/* The keyboard lies over this part: the map keeps its size, and so does the region. */}
          <KeyboardForm
            bottomOffset={SPACE.s}
            style={landscape ? sheet.fill : { maxHeight: height * 0.42 }}
            contentContainerStyle={sheet.options}
          >
            {options}
          </KeyboardForm>
          {footer ? <View style={sheet.footer}>{footer}</View> : null}
        </View>
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.background },
  fill: { flex: 1 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingLeft: SPACE.s,
    paddingRight: SCREEN_EDGE,
    paddingVertical: SPACE.s,
  },
  beside: { flexDirection: 'row' },
  frame: {
    flex: 1,
    marginHorizontal: SPACE.m,
    borderWidth: 3,
    borderRadius: RADIUS.small,
    borderColor: COLORS.border,
    overflow: 'hidden',
  },
  choosing: { borderColor: COLORS.accent },
  over: { position: 'absolute', top: SPACE.m, left: SPACE.m, right: SPACE.m },
  waiting: {
    flexDirection: 'row',
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
    pointerEvents: 'none',
  },
  options: { gap: SPACE.s, paddingHorizontal: SCREEN_EDGE, paddingVertical: SPACE.m },
  footer: { paddingHorizontal: SCREEN_EDGE },
});
