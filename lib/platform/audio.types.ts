export interface SoundState {
  isPlaying: boolean;
  positionSec: number;
  /** 0 until it is known. */
  durationSec: number;
  hasEnded: boolean;
}

export interface Sound {
  play(): void;
  pause(): void;
  seekTo(seconds: number): Promise<void>;
  /** 1 is the speed of the recording. */
  setRate(rate: number): void;
  close(): void;
}

export interface VoiceRecorder {
  /** Before each recording. */
  prepare(): Promise<void>;
  start(): void;
  durationMs(): number;
  /** Ends the recording and answers its file. */
  stop(): Promise<string | null>;
  /** Gives the phone's sound back when a recording was prepared and never began, or failed. */
  release(): Promise<void>;
}
