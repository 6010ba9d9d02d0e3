import { useEffect, useRef, useState } from 'react';
import {
  StyleSheet,
  Text,
  View,
  type AccessibilityActionEvent,
  type GestureResponderEvent,
} from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { claimPlayback, releasePlayback } from '@/lib/messaging/activePlayer';
import { showAlert } from '@/lib/platform/alerts';
import { openSound, type Sound, type SoundState } from '@/lib/platform/audio';
import { formatRideTime } from '@/lib/recording/rideStats';
import { useFileAddress } from '@/components/ui/useFileAddress';

import { CHAT_COLORS } from '../kit/chatStyles';
import { media } from './mediaStyles';

const SILENT: SoundState = { isPlaying: false, positionSec: 0, durationSec: 0, hasEnded: false };
const NEXT_RATE: Record<number, number> = { 1: 1.5, 1.5: 2, 2: 1 };
const STEP_SEC = 5;

/** Plays a voice message that lies on this device. */
export function AudioMessage({ uri }: { uri: string }) {
  const { sound, state } = useSound(uri);
  const [rate, setRate] = useState(1);
  const barWidth = useRef(0);
  const { isPlaying, positionSec, durationSec, hasEnded } = state;
  const played = durationSec > 0 ? Math.min(1, positionSec / durationSec) : 0;

  const toggle = async () => {
    try {
      const player = sound.current;
      if (!player) throw new Error('sound_not_ready');
      if (isPlaying) return player.pause();
      claimPlayback(player);
      if (hasEnded) await player.seekTo(0);
      player.play();
    } catch {
      showAlert('Не удалось воспроизвести запись');
    }
  };
  const seek = (seconds: number) =>
    void sound.current?.seekTo(Math.max(0, Math.min(durationSec, seconds))).catch(() => {});
  const seekByPress = ({ nativeEvent }: GestureResponderEvent) => {
    if (barWidth.current > 0) seek((nativeEvent.locationX / barWidth.current) * durationSec);
  };
  const seekByStep = ({ nativeEvent }: AccessibilityActionEvent) =>
    seek(positionSec + (nativeEvent.actionName === 'increment' ? STEP_SEC : -STEP_SEC));

  return (
    <View style={media.strip}>
      <Tap
        accessibilityLabel={isPlaying ? 'Пауза' : 'Прослушать голосовое'}
        onPress={() => void toggle()}
        style={media.disc}
      >
        <Icon name={isPlaying ? 'pause' : 'play'} filled />
      </Tap>
      <View style={sheet.middle}>
        <Tap
          quick
          accessibilityRole="adjustable"
          accessibilityLabel="Позиция записи"
          accessibilityValue={{
            min: 0,
            max: Math.round(durationSec),
            now: Math.round(positionSec),
          }}
          accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
          onAccessibilityAction={seekByStep}
          onLayout={({ nativeEvent }) => {
            barWidth.current = nativeEvent.layout.width;
          }}
          onPress={seekByPress}
          style={sheet.bar}
        >
          <View pointerEvents="none" style={sheet.track}>
            <View style={[sheet.played, { width: `${played * 100}%` }]} />
          </View>
        </Tap>
        <Text style={sheet.time}>
          {formatRideTime(positionSec)} / {formatRideTime(durationSec)}
        </Text>
      </View>
      <Tap
        quick
        accessibilityLabel="Скорость воспроизведения"
        accessibilityValue={{ text: `${rate}×` }}
        onPress={() => {
          const next = NEXT_RATE[rate] ?? 1;
          setRate(next);
          sound.current?.setRate(next);
        }}
        style={sheet.rate}
      >
        <Text style={[TYPE.strong, TABULAR]}>{rate}×</Text>
      </Tap>
    </View>
  );
}

/** Opens the file for as long as the view shows it. */
function useSound(uri: string) {
  const address = useFileAddress(uri);
  const sound = useRef<Sound | null>(null);
  const [state, setState] = useState(SILENT);

  useEffect(() => {
    if (!address) return;
    const opened = openSound(address, setState);
    sound.current = opened;
    return () => {
      sound.current = null;
      releasePlayback(opened);
      opened.close();
    };
  }, [address]);
  return { sound, state };
}

const sheet = StyleSheet.create({
  middle: { flex: 1, minWidth: 0 },
  bar: { height: 28, justifyContent: 'center' },
  track: { height: 4, borderRadius: 2, overflow: 'hidden', backgroundColor: '#FFFFFF33' },
  played: { height: 4, backgroundColor: COLORS.accent },
  time: { ...TYPE.caption, ...TABULAR, color: CHAT_COLORS.detail },
  rate: {
    minWidth: 40,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    marginRight: -SPACE.xs,
  },
});
