import { Image } from 'expo-image';
import { useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import type { MessageAttachment } from '@/lib/messaging/messengerMessage';
import { playbackFile } from '@/lib/messaging/playbackFiles';
import { formatRideTime } from '@/lib/recording/rideStats';

import { media } from './mediaStyles';
import { useMediaAddress } from './useMediaAddress';
import { VideoScreen, type VideoFile } from './VideoScreen';

/** Neither a ribbon nor a tower in the chat. */
const RATIO = { least: 0.75, most: 1.8, unknown: 4 / 3 };

export function VideoAttachment({ attachment }: { attachment: MessageAttachment }) {
  const { width, height, duration, preview_key } = attachment;
  const poster = useMediaAddress(preview_key);
  const [file, setFile] = useState<VideoFile | null>(null);
  /** Only the answer for the latest opening counts. */
  const opening = useRef(0);

  const open = async () => {
    opening.current += 1;
    const current = opening.current;
    setFile({ state: 'loading' });
    const next: VideoFile = await playbackFile(attachment).then(
      (uri) => ({ state: 'ready', uri, opening: current }),
      () => ({ state: 'failed' }),
    );
    if (current === opening.current) setFile(next);
  };
  const close = () => {
    opening.current += 1;
    setFile(null);
  };
  const ratio = width && height ? width / height : RATIO.unknown;
  const seconds = Math.floor(duration ?? 0);

  return (
    <>
      <Tap
        accessibilityLabel="Открыть видео"
        onPress={() => void open()}
        style={[
          media.photo,
          sheet.preview,
          { aspectRatio: Math.max(RATIO.least, Math.min(RATIO.most, ratio)) },
        ]}
      >
        {poster.address ? (
          <Image
            source={{ uri: poster.address, cacheKey: `${attachment.id}-poster` }}
            contentFit="cover"
            cachePolicy="memory"
            accessibilityLabel=""
            onError={poster.fail}
            style={StyleSheet.absoluteFill}
          />
        ) : null}
        <View style={media.disc}>
          <Icon name="play" filled />
        </View>
        <Text style={sheet.length}>{seconds > 0 ? formatRideTime(seconds) : 'Видео'}</Text>
      </Tap>
      <OverlayPresence>
        {file ? <VideoScreen file={file} onRetry={() => void open()} onClose={close} /> : null}
      </OverlayPresence>
    </>
  );
}

const sheet = StyleSheet.create({
  preview: { height: undefined },
  length: {
    ...TYPE.caption,
    ...TABULAR,
    position: 'absolute',
    right: SPACE.s,
    bottom: SPACE.s,
    paddingHorizontal: SPACE.s,
    paddingVertical: 2,
    borderRadius: RADIUS.small,
    overflow: 'hidden',
    color: '#FFFFFF',
    backgroundColor: '#000000A0',
  },
});
