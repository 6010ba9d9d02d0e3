import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useEffectEvent, type ComponentProps } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

import type { VideoPlayback } from './video.types';

export type * from './video.types';

export interface VideoProps {
  /** A file of this device. */
  uri: string;
  onState: (state: 'loading' | 'ready' | 'failed') => void;
  /** The film plays, now or again. */
  onPlay: (playback: VideoPlayback) => void;
  /** It is gone for good. */
  onEnd: (playback: VideoPlayback) => void;
  style?: StyleProp<ViewStyle>;
}

/** A film with the system's own controls. It begins by itself. */
export function Video({ uri, onState, onPlay, onEnd, style }: VideoProps) {
  const player = useVideoPlayer(uri);
  const tellState = useEffectEvent(onState);
  const tellPlay = useEffectEvent(onPlay);
  const tellEnd = useEffectEvent(onEnd);

  useEffect(() => {
    const playback: VideoPlayback = { pause: () => player.pause() };
    const subscriptions = [
      player.addListener('statusChange', ({ status }) =>
        tellState(status === 'error' ? 'failed' : status === 'readyToPlay' ? 'ready' : 'loading'),
      ),
      player.addListener('playingChange', ({ isPlaying }) => {
        if (isPlaying) tellPlay(playback);
      }),
    ];
    tellPlay(playback);
    player.play();
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      tellEnd(playback);
    };
  }, [player]);

  return (
    <VideoView
      // The browser's half of the package names a type of its own for the same player.
      player={player as ComponentProps<typeof VideoView>['player']}
      nativeControls
      contentFit="contain"
      fullscreenOptions={{ enable: false }}
      style={style}
    />
  );
}
