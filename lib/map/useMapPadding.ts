import { useEffect, useState } from 'react';

import { after } from '@/lib/platform/clock';

import type { MapPadding } from './mapLayout';

const SETTLED_MS = 180;

/** The camera's padding once the layout has come to rest: it isn't moved at every step of a turn. */
export function useMapPadding({
  paddingTop,
  paddingBottom,
  paddingLeft,
  paddingRight,
}: MapPadding): MapPadding {
  const [settled, setSettled] = useState({ paddingTop, paddingBottom, paddingLeft, paddingRight });
  useEffect(
    () =>
      after(SETTLED_MS, () =>
        setSettled((last) => {
          const isSame =
            last.paddingTop === paddingTop &&
            last.paddingBottom === paddingBottom &&
            last.paddingLeft === paddingLeft &&
            last.paddingRight === paddingRight;
          return isSame ? last : { paddingTop, paddingBottom, paddingLeft, paddingRight };
        }),
      ),
    [paddingTop, paddingBottom, paddingLeft, paddingRight],
  );
  return settled;
}
