import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { claimPlayback, releasePlayback } from '@/lib/messaging/activePlayer';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { Video } from '@/lib/platform/video';
import type { VideoPlayback } from '@/lib/platform/video.types';
import { useFileAddress } from '@/components/ui/useFileAddress';

export type VideoFile =
  | { state: 'loading' }
  | { state: 'failed' }
  /** Another opening is another player. */
  | { state: 'ready'; uri: string; opening: number };

interface VideoScreenProps {
  file: VideoFile;
  onRetry: () => void;
  onClose: () => void;
}

/** A video over the whole screen. */
export function VideoScreen({ file, onRetry, onClose }: VideoScreenProps) {
  const insets = useSafeAreaInsets();
  return (
    <OverlayModal
      label="Видео"
      motion="fade"
      backdropColor="#000000"
      supportedOrientations={['portrait', 'landscape']}
      onRequestClose={onClose}
    >
      <View
        accessibilityViewIsModal
        style={[sheet.screen, { paddingTop: insets.top, paddingBottom: insets.bottom }]}
      >
        <View style={sheet.bar}>
          <Text accessibilityRole="header" style={[TYPE.title, sheet.title]}>
            Видео
          </Text>
          <Button
            title="Закрыть"
            accessibilityLabel="Закрыть видео"
            kind="secondary"
            onPress={onClose}
          />
        </View>
        <View style={sheet.body}>
          {file.state === 'ready' ? (
            <VideoPlayer key={file.opening} uri={file.uri} onRetry={onRetry} />
          ) : file.state === 'failed' ? (
            <Failure text="Видео недоступно" label="Повторить загрузку видео" onRetry={onRetry} />
          ) : (
            <Loading />
          )}
        </View>
      </View>
    </OverlayModal>
  );
}

function VideoPlayer({ uri, onRetry }: { uri: string; onRetry: () => void }) {
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  const address = useFileAddress(uri);
  const [playback, setPlayback] = useState<VideoPlayback | null>(null);

  useEffect(
    () =>
      subscribeAppActivity((activity) => {
        if (activity !== 'active') playback?.pause();
      }),
    [playback],
  );
  return (
    <>
      {address ? (
        <Video
          uri={address}
          onState={setState}
          onPlay={(next) => {
            claimPlayback(next);
            setPlayback(next);
          }}
          onEnd={releasePlayback}
          style={sheet.film}
        />
      ) : null}
      {state === 'failed' ? (
        <Failure text="Не удалось воспроизвести видео" label="Повторить видео" onRetry={onRetry} />
      ) : state === 'loading' ? (
        <Loading />
      ) : null}
    </>
  );
}

function Loading() {
  return (
    <View pointerEvents="none" style={sheet.message}>
      <ActivityIndicator color={COLORS.accent} size="large" />
      <Text style={TYPE.body}>Загружаем видео…</Text>
    </View>
  );
}

interface FailureProps {
  text: string;
  label: string;
  onRetry: () => void;
}

function Failure({ text, label, onRetry }: FailureProps) {
  return (
    <View style={sheet.message}>
      <Text role="alert" style={TYPE.title}>
        {text}
      </Text>
      <Button title="Повторить" accessibilityLabel={label} onPress={onRetry} />
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
  },
  title: { flex: 1 },
  body: { flex: 1 },
  // The browser sizes a film by itself unless it is told.
  film: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  message: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.l,
  },
});
