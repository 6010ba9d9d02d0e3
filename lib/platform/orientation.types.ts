/** "left" and "right" are the two landscape positions, as the navigation stack names them. */
export type ScreenOrientation = 'portrait' | 'upsideDown' | 'left' | 'right' | 'unknown';
