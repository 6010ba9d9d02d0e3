/*
 * Shows one photo fitted into the room it is given, with a spinner over it until it has loaded. A
 * single state picks what is drawn: the image reports success or failure, and a failure swaps it
 * for an error text with a retry button. A successful load also passes the photo's proportions up
 * through `onAspect`.
 */
import { Image, type ImageSource } from 'expo-image';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Button } from './Button';
import { ErrorText } from './ErrorText';
import { SPACE } from './tokens';

interface ViewerPhotoProps {
  source: string | ImageSource;
  label: string;
  onAspect: (aspect: number) => void;
}

/** A photo as large as the screen allows; a failed one can be asked for again. */
export function ViewerPhoto({ source, label, onAspect }: ViewerPhotoProps) {
  const [state, setState] = useState<'loading' | 'loaded' | 'error'>('loading');
  // The image isn't mounted in this state, so going back to `loading` mounts a new one, and that
  // starts the next attempt.
  if (state === 'error') {
    return (
      <View style={sheet.frame}>
        <ErrorText text="Не удалось загрузить фото" />
        <Button
          title="Повторить"
          accessibilityLabel="Повторить загрузку фото"
          icon="refresh"
          kind="secondary"
          onPress={() => setState('loading')}
        />
      </View>
    );
  }
  return (
    <View style={sheet.frame}>
      <Image
        source={source}
        contentFit="contain"
        // All of its pixels: it will be looked at closely.
        allowDownscaling={false}
        accessibilityLabel={label}
        onLoad={({ source: { width, height } }) => {
          setState('loaded');
          // A 4000 × 3000 photo reports 1.33. A side of zero would give 0, Infinity or NaN, so
          // then nothing is reported.
          if (width > 0 && height > 0) onAspect(width / height);
        }}
        onError={() => setState('error')}
        style={StyleSheet.absoluteFill}
      />
      {state === 'loading' ? (
        <ActivityIndicator
          accessibilityLabel="Загрузка фото"
          color={COLORS.accent}
          size="large"
          style={{ pointerEvents: 'none' }}
        />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  frame: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: SPACE.m },
});
