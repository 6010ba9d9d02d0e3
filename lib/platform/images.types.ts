export type ImageSource = 'library' | 'camera';

export interface PickedImage {
  uri: string;
  /** Pixels; 0 when the picker doesn't know. */
  width: number;
  height: number;
  /** Missing when the picker doesn't know. */
  mime?: string;
}

export interface PickOptions {
  crop: boolean;
  /** From 0 to 1; full quality by default. Browsers give the file as it is. */
  quality?: number;
}

export interface EncodedJpeg {
  uri: string;
  base64: string | null;
}
