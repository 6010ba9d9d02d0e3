/** "interrupted": what was picked or taken when Android ended the app behind the picker. */
export type MediaSource = 'library' | 'camera' | 'interrupted';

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
