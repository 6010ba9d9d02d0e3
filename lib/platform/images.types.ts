export type ImageSource = 'library' | 'camera';

export interface PickedImage {
  uri: string;
  /** Pixels; 0 when the picker doesn't know. */
  width: number;
  height: number;
}

export interface EncodedJpeg {
  uri: string;
  base64: string | null;
}
