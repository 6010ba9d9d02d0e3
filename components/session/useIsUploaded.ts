import { useEffect, useState } from 'react';

import type { LocalSession } from '@/lib/db/localSession';
import { getLocalSession } from '@/lib/db/sessions';
import { every } from '@/lib/platform/clock';

const LOOK_MS = 2000;

/** Whether the ride is on the server, also when it gets there while the rider looks at it. */
export function useIsUploaded({ id, synced }: LocalSession): boolean {
  const [uploadedId, setUploadedId] = useState<string>();
  const isUploaded = synced || uploadedId === id;
  useEffect(() => {
    if (isUploaded) return undefined;
    return every(LOOK_MS, () => {
      getLocalSession(id).then(
        (ride) => {
          if (ride?.synced) setUploadedId(id);
        },
        () => undefined,
      );
    });
  }, [id, isUploaded]);
  return isUploaded;
}
