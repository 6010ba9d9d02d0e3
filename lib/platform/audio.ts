import {
  createAudioPlayer,
  getRecordingPermissionsAsync,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
  useAudioRecorder,
  type AudioMode,
} from 'expo-audio';
import { useState } from 'react';

import { askPermission } from './askPermission';
import type { Sound, SoundState, VoiceRecorder } from './audio.types';

export type * from './audio.types';

const PROGRESS_MS = 200;

/** Browsers record another format unless they are told. */
const VOICE = {
  ...RecordingPresets.HIGH_QUALITY!,
  numberOfChannels: 1,
  web: { mimeType: 'audio/mp4', bitsPerSecond: 128_000 },
};

/** A recording or voice message of this device; `onChange` follows it while it plays. */
export function openSound(uri: string, onChange: (state: SoundState) => void): Sound {
  const player = createAudioPlayer(uri, { updateInterval: PROGRESS_MS });
  const subscription = player.addListener('playbackStatusUpdate', (status) =>
    onChange({
      isPlaying: status.playing,
      positionSec: status.currentTime,
      durationSec: status.duration,
      hasEnded: status.didJustFinish,
    }),
  );
  return {
    play: () => player.play(),
    pause: () => player.pause(),
    seekTo: (seconds) => player.seekTo(seconds),
    setRate: (rate) => player.setPlaybackRate(rate, 'high'),
    close() {
      subscription.remove();
      player.remove();
    },
  };
}

export async function requestMicrophonePermission(): Promise<boolean> {
  const { granted } = await askPermission(
    getRecordingPermissionsAsync,
    requestRecordingPermissionsAsync,
  );
  return granted;
}

/**
 * The phone's sound is either for listening or for recording. What isn't named stays as it is,
 * although the types of the browser's half ask for everything.
 */
const setRecordingMode = (allowsRecording: boolean) =>
  setAudioModeAsync({ allowsRecording, playsInSilentMode: true } as AudioMode);

/** Records one voice message after another, as MPEG-4 audio. */
export function useVoiceRecorder(): VoiceRecorder {
  const recorder = useAudioRecorder(VOICE);
  const [voice] = useState<VoiceRecorder>(() => ({
    async prepare() {
      await setRecordingMode(true);
      await recorder.prepareToRecordAsync();
    },
    start: () => recorder.record(),
    durationMs: () => recorder.getStatus().durationMillis,
    async stop() {
      await recorder.stop();
      await setRecordingMode(false);
      return recorder.uri;
    },
    async release() {
      await setRecordingMode(false);
      // One that was prepared and never began would refuse to be prepared again.
      recorder.stop().catch(() => undefined);
    },
  }));
  return voice;
}
