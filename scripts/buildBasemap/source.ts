import { readFileSync } from 'node:fs';
import path from 'node:path';

import { decodeLine, type Position } from './polyline';

export const SOURCE_FOLDER = path.join(__dirname, '../../assets/basemap/source');

/** One line of a source file: its class, and a line or the rings of an area. */
export interface SourceShape {
  kind: string;
  lines: Position[][];
}

export function readShapes(name: string): SourceShape[] {
  const text = readFileSync(path.join(SOURCE_FOLDER, `${name}.tsv`), 'utf8');
  return text
    .trimEnd()
    .split('\n')
    .map((row) => {
      const [kind, lines] = row.split('\t');
      if (kind === undefined || !lines) throw new Error(`${name}.tsv: "${row.slice(0, 40)}"`);
      return { kind, lines: lines.split(' ').map(decodeLine) };
    });
}
