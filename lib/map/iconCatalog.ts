import { isRecord } from '@/lib/backend/record';

import { badIcons, pngBytes } from './iconPng';

/** The marker kinds that every catalog must have an icon for. */
export const ICON_KEYS = [
  'race',
  'event',
  'rider',
  'search',
  'motocross_track',
  'enduro_track',
  'motorcycle_school',
  'motorcycle_service',
  'motorcycle_shop',
  'track_unspecified',
  'meeting',
] as const;

export type IconKey = (typeof ICON_KEYS)[number];

export interface MapIcon {
  id: string;
  /** Of the decoded picture. */
  sha256: string;
  /** Base64. */
  png: string;
}

export interface MapIconManifest {
  schemaVersion: 1;
  icons: MapIcon[];
  /** The icon of each marker kind, by its id. */
  bindings: Record<IconKey, string> & Record<string, string>;
}

/** One published set of icons, as the backend sends it and as the phone keeps it. */
export interface MapIconSnapshot {
  revision: number;
  manifest: MapIconManifest;
}

const MOST_ICONS = 64;
const MOST_BYTES = 2_097_152;
const NAME = /^[a-z][a-z0-9_-]{0,63}$/;
const SHA256 = /^[0-9a-f]{64}$/;

function isNamed(value: unknown): value is string {
  return typeof value === 'string' && NAME.test(value);
}

function demand(condition: boolean): asserts condition {
  if (!condition) throw badIcons();
}

/** The manifest itself, once everything in it is known to be sound. */
export function validateManifest(manifest: unknown): MapIconManifest {
  demand(isRecord(manifest) && manifest.schemaVersion === 1);
  const { icons, bindings } = manifest;
  demand(Array.isArray(icons) && icons.length >= 1 && icons.length <= MOST_ICONS);
  demand(isRecord(bindings));
  const ids = new Set<string>();
  let size = 0;
  for (const icon of icons as unknown[]) {
    demand(isRecord(icon) && isNamed(icon.id) && !ids.has(icon.id));
    demand(typeof icon.sha256 === 'string' && SHA256.test(icon.sha256));
    demand(typeof icon.png === 'string');
    ids.add(icon.id);
    size += pngBytes(icon.png).length;
  }
  const entries = Object.entries(bindings);
  demand(size <= MOST_BYTES && entries.length <= MOST_ICONS);
  demand(entries.every(([key, id]) => isNamed(key) && typeof id === 'string' && ids.has(id)));
  demand(ICON_KEYS.every((key) => Object.hasOwn(bindings, key)));
  return manifest as unknown as MapIconManifest;
}

export function validateSnapshot(value: unknown): MapIconSnapshot {
  demand(isRecord(value));
  const { revision } = value;
  demand(Number.isSafeInteger(revision) && (revision as number) > 0);
  return { revision: revision as number, manifest: validateManifest(value.manifest) };
}
