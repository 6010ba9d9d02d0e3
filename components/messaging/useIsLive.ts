import { useEffect, useState } from 'react';

import { whileAccount } from '@/lib/account/accountGuard';

/** Whether the screen is still there and works for its account: ask after every wait. */
export function useIsLive(owner: string): () => boolean {
  const [life] = useState(() => {
    const isSameAccount = whileAccount(owner);
    let isMounted = false;
    return {
      begin() {
        isMounted = true;
        return () => {
          isMounted = false;
        };
      },
      isLive: () => isMounted && isSameAccount(),
    };
  });
  useEffect(() => life.begin(), [life]);
  return life.isLive;
}
