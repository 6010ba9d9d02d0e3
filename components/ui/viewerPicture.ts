import type { ImageSource } from 'expo-image';
import type { ReactNode } from 'react';

/** One of the pictures that a `PictureViewer` shows. */
export type ViewerPicture = {
  key: string;
  caption?: string;
  /** Width by height, where it is known before the picture has loaded. */
  aspect?: number;
} & (
  | { source: string | ImageSource; label: string }
  /** For a picture that loads in its own way. */
  | { content: ReactNode }
);

export const MOST_ZOOM = 4;

export interface ZoomHandle {
  zoomTo: (scale: number) => void;
}
