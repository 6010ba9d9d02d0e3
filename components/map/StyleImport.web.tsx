import type { StyleImportProps } from './mapProps';
import { LineLayer } from './LineLayer';

const HIDDEN = { visibility: 'none' } as const;

/**
 * The browser's styles import nothing; of the settings of the vendor's basemap they know the one
 * for borders.
 */
export function StyleImport({ config }: StyleImportProps) {
  if (config.showAdminBoundaries !== false) return null;
  return (
    <>
      <LineLayer id="admin-0-boundary-bg" existing style={HIDDEN} />
      <LineLayer id="admin-0-boundary" existing style={HIDDEN} />
      <LineLayer id="admin-0-boundary-disputed" existing style={HIDDEN} />
    </>
  );
}
