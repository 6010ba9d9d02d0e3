import { useEffect, useState } from 'react';

import { pictureUri } from '@/lib/platform/files';

/** Where a view finds a file of this device; null for a moment. */
export function useFileAddress(uri: string): string | null {
  const [address, setAddress] = useState<string | null>(null);
  useEffect(() => {
    let isWanted = true;
    pictureUri(uri).then(
      (next) => {
        if (isWanted) setAddress(next);
      },
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [uri]);
  return address;
}
