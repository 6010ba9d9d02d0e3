/*
 * Stands in for the phone's sound and microphone. Sounds and the recorder work on one state that
 * lives as long as the app's process; tests set it with setAudio and look at it with
 * soundsPlaying.
 */
import type { Sound, SoundState, VoiceRecorder } from '@/lib/platform/audio';
import { inProcess } from '@/test/device';
import { openPhoneQuestion } from '@/test/platform/appState';

const state = inProcess('audio', () => ({
  /** What plays now, by its file. */
  playing: new Set<string>(),
  microphone: true,
  /** Whether the rider has been asked for the microphone. */
  hasAnswered: false,
  /** Length and file of the next recording. */
  recording: { durationMs: 0, uri: null as string | null },
}));

export function openSound(uri: string, onChange: (state: SoundState) => void): Sound {
  const { playing } = state();
  // Called at once by play and pause, while closing a sound tells the listener nothing.
  const tell = () =>
    onChange({ isPlaying: playing.has(uri), positionSec: 0, durationSec: 65, hasEnded: false });
  return {
    play() {
      playing.add(uri);
      tell();
    },
    pause() {
      playing.delete(uri);
      tell();
    },
    seekTo: async () => {},
    setRate: () => {},
    close: () => void playing.delete(uri),
  };
}

export async function requestMicrophonePermission(): Promise<boolean> {
  // Only the first request puts the phone's question in front, which sends the app to the
  // background and back.
  if (!state().hasAnswered) await openPhoneQuestion();
  state().hasAnswered = true;
  return state().microphone;
}

/**
 * One recorder serves every caller. It reads the state when asked, so setAudio also works after a
 * recording has started.
 */
const recorder: VoiceRecorder = {
  prepare: async () => {},
  start: () => {},
  durationMs: () => state().recording.durationMs,
  stop: async () => state().recording.uri,
  release: async () => {},
};

export function useVoiceRecorder(): VoiceRecorder {
  return recorder;
}

export function setAudio(
  changes: Partial<Pick<ReturnType<typeof state>, 'microphone' | 'recording'>>,
): void {
  // A given recording replaces the old one whole, both length and file.
  Object.assign(state(), changes);
}

export function soundsPlaying(): string[] {
  return [...state().playing];
}
