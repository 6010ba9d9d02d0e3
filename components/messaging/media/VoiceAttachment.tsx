import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MessageAttachment } from '@/lib/messaging/messengerMessage';
import { playbackFile } from '@/lib/messaging/playbackFiles';

import { CHAT_COLORS } from '../kit/chatStyles';
import { AudioMessage } from './AudioMessage';
import { media } from './mediaStyles';
import { Unavailable } from './Unavailable';

type Download = 'none' | 'running' | 'failed' | { file: string };

/** A voice message: one press downloads it, and it is ready to play. */
export function VoiceAttachment({ attachment }: { attachment: MessageAttachment }) {
  const [download, setDownload] = useState<Download>('none');
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  const load = async () => {
    setDownload('running');
    const next: Download = await playbackFile(attachment).then(
      (file) => ({ file }),
      () => 'failed',
    );
    if (isShown.current) setDownload(next);
  };

  if (download === 'failed') {
    return <Unavailable style={media.strip} onRetry={() => setDownload('none')} />;
  }
  if (typeof download === 'object') return <AudioMessage uri={download.file} />;
  const isRunning = download === 'running';
  return (
    <Tap
      accessibilityLabel="Загрузить голосовое"
      accessibilityState={{ busy: isRunning }}
      disabled={isRunning}
      onPress={() => void load()}
      style={({ pressed }) => [media.strip, pressed && media.pressed]}
    >
      <View style={media.disc}>
        {isRunning ? <ActivityIndicator color={COLORS.text} /> : <Icon name="play" filled />}
      </View>
      <View style={{ flex: 1, minWidth: 0 }}>
        <Text style={TYPE.strong}>{isRunning ? 'Загружаем…' : 'Голосовое сообщение'}</Text>
        <Text style={[TYPE.caption, { color: CHAT_COLORS.detail }]}>
          {Math.ceil(attachment.bytes / 1024)} КБ
        </Text>
      </View>
    </Tap>
  );
}
