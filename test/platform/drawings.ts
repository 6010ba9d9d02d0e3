import { inProcess } from '@/test/device';

interface Size {
  width: number;
  height: number;
}

/** The signature of a PNG. */
const PNG = 'iVBORw0KGgo=';

const state = inProcess('drawings', () => ({ sizes: [] as Size[] }));

export async function drawingToPng(_drawing: unknown, size: Size): Promise<string> {
  state().sizes.push(size);
  return PNG;
}

/** The sizes in which drawings became pictures, oldest first. */
export function drawnSizes(): readonly Size[] {
  return state().sizes;
}
