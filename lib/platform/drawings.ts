import type Svg from 'react-native-svg';

/**
 * A vector drawing that is on the screen, as a PNG of exactly this size in Base64. Its pictures
 * must have loaded before. A drawing that fails to render never answers: limit the time.
 */
export function drawingToPng(
  drawing: Svg,
  size: { width: number; height: number },
): Promise<string> {
  return new Promise((resolve) => drawing.toDataURL(resolve, size));
}
