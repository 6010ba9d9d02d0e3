/*
 * Builds an icon manifest from picture files on disk, with a hash for each picture and a binding
 * from every icon key to the picture it uses.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { ICON_KEYS, type IconKey, type MapIconManifest } from '@/lib/map/iconCatalog';

/** A set of icons from the app's own marker pictures; `swapped` kinds borrow another one's. */
export function iconManifest(swapped: Partial<Record<IconKey, IconKey>> = {}): MapIconManifest {
  // If one kind borrows another's picture, that picture is listed once and the borrower's own is
  // left out.
  const pictures = [...new Set(ICON_KEYS.map((key) => swapped[key] ?? key))];
  return {
    schemaVersion: 1,
    icons: pictures.map((id) => {
      const png = readFileSync(path.join(__dirname, `../assets/map-markers/${id}.png`));
      // Hashes the raw bytes of the file, not the base64 text.
      const sha256 = createHash('sha256').update(png).digest('hex');
      return { id, sha256, png: png.toString('base64') };
    }),
    bindings: Object.fromEntries(
      ICON_KEYS.map((key) => [key, swapped[key] ?? key]),
    ) as MapIconManifest['bindings'],
  };
}
