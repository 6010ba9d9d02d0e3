import { Image } from 'expo-image';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { after } from '@/lib/platform/clock';
import { useRetryOnline } from '@/lib/platform/networkReturn';
import type { LayoutImage } from '@/lib/places/placeLayouts';

import { schemaPicture } from './schemaPictures';

const PATIENCE_MS = 20_000;

interface SchemaImageProps {
  image: LayoutImage;
  name: string;
  /** With all its pixels, to be looked at closely. */
  fullSize?: boolean;
}

/** A track's drawing; a weak network gets a limited time and another try. */
export function SchemaImage({ image, name, fullSize = false }: SchemaImageProps) {
  const [attempt, setAttempt] = useState(0);
  return (
    <ImageAttempt
      key={`${image.cacheKey} ${attempt}`}
      image={image}
      name={name}
      fullSize={fullSize}
      onRetry={() => setAttempt(attempt + 1)}
    />
  );
}

function ImageAttempt({
  image,
  name,
  fullSize,
  onRetry,
}: SchemaImageProps & { onRetry: () => void }) {
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  useEffect(
    () => (state === 'loading' ? after(PATIENCE_MS, () => setState('failed')) : undefined),
    [state],
  );
  useRetryOnline(state === 'failed', onRetry);
  if (state === 'failed') {
    return (
      <View style={sheet.frame}>
        <Text accessibilityRole="alert" style={sheet.text}>
          Схема не загрузилась. Проверьте подключение.
        </Text>
        <Button
          title="Повторить"
          accessibilityLabel="Повторить загрузку схемы"
          icon="refresh"
          kind="secondary"
          onPress={onRetry}
        />
      </View>
    );
  }
  return (
    <View style={[sheet.frame, fullSize && sheet.whole]}>
      <Image
        source={schemaPicture(image)}
        cachePolicy="disk"
        contentFit="contain"
        transition={null}
        allowDownscaling={!fullSize}
        accessibilityLabel={`Схема: ${name}`}
        onLoad={() => setState('ready')}
        onError={() => setState('failed')}
        style={StyleSheet.absoluteFill}
      />
      {state === 'loading' ? (
        <ActivityIndicator accessibilityLabel="Загрузка схемы" color={COLORS.accent} size="large" />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  frame: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.m,
    padding: SPACE.l,
  },
  whole: { padding: 0 },
  text: { ...TYPE.body, textAlign: 'center' },
});
