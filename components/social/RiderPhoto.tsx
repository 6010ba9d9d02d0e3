import { Image } from 'expo-image';
import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { HeaderButton } from '@/components/header/HeaderButton';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface RiderPhotoProps {
  uri: string;
  name: string;
  size?: number;
}

/** A round photo that opens over the whole screen. */
export function RiderPhoto({ uri, name, size = 88 }: RiderPhotoProps) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Открыть фото ${name}`}
        onPress={() => setOpen(true)}
        style={({ pressed }) => pressed && { opacity: OPACITY.pressed }}
      >
        <Avatar uri={uri} name={name} size={size} />
      </Pressable>
      <OverlayPresence>
        {open ? <PhotoViewer uri={uri} name={name} onClose={() => setOpen(false)} /> : null}
      </OverlayPresence>
    </>
  );
}

function PhotoViewer({ uri, name, onClose }: RiderPhotoProps & { onClose: () => void }) {
  const insets = useSafeAreaInsets();
  const [state, setState] = useState<'loading' | 'loaded' | 'error'>('loading');
  return (
    <OverlayModal
      motion="fade"
      backdropColor={COLORS.background}
      supportedOrientations={['portrait', 'landscape']}
      onRequestClose={onClose}
    >
      <View
        accessibilityViewIsModal
        style={[
          sheet.viewer,
          {
            paddingTop: insets.top + SPACE.s,
            paddingBottom: insets.bottom + SPACE.s,
            paddingLeft: insets.left + SPACE.l,
            paddingRight: insets.right + SPACE.l,
          },
        ]}
      >
        <View style={sheet.bar}>
          <Text numberOfLines={2} style={sheet.name}>
            {name}
          </Text>
          <HeaderButton label="Закрыть фото" icon="close" onPress={onClose} />
        </View>
        <View style={sheet.frame}>
          {state === 'error' ? (
            <>
              <ErrorText text="Не удалось загрузить фото" />
              <Button
                title="Повторить"
                accessibilityLabel="Повторить загрузку фото"
                icon="refresh"
                kind="secondary"
                onPress={() => setState('loading')}
              />
            </>
          ) : (
            <Image
              source={uri}
              contentFit="contain"
              accessibilityLabel={`Фото ${name}`}
              onLoad={() => setState('loaded')}
              onError={() => setState('error')}
              style={StyleSheet.absoluteFill}
            />
          )}
          {state === 'loading' ? (
            <ActivityIndicator
              accessibilityLabel="Загрузка фото"
              color={COLORS.accent}
              size="large"
              style={{ pointerEvents: 'none' }}
            />
          ) : null}
        </View>
      </View>
    </OverlayModal>
  );
}

const sheet = StyleSheet.create({
  viewer: { flex: 1, gap: SPACE.s },
  bar: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  name: { ...TYPE.title, flex: 1 },
  frame: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: SPACE.m },
});
