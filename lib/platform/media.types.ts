/** "takenSince", in epoch ms: what the camera took when Android had ended the app behind it. */
export type MediaSource = 'library' | 'camera' | { takenSince: number };

export interface PickedMedia {
  uri: string;
  kind: 'image' | 'video';
  /** Null when the system doesn't say. */
  mime: string | null;
  /** Pixels; 0 when unknown. */
  width: number;
  /** Of a video; 0 when unknown. */
  durationMs: number;
}
