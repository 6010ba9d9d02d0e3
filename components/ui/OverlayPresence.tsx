import { Children, createContext, memo, useContext, useState } from 'react';
import type { ReactNode } from 'react';

interface Presence {
  visible: boolean;
  /** The overlay has left the screen. */
  onExited: () => void;
}

const PresenceContext = createContext<Presence>({ visible: true, onExited: () => {} });

export function useOverlayPresence(): Presence {
  return useContext(PresenceContext);
}

/** Stops following its children while `live` is off, so that they stay as they last were. */
export const LastContent = memo(
  function LastContent({ children }: { live: boolean; children: ReactNode }) {
    return <>{children}</>;
  },
  (_previous, next) => !next.live,
);

/**
 * Lets an overlay play its exit when the screen simply stops rendering it:
 * `<OverlayPresence>{open && <Sheet />}</OverlayPresence>`.
 */
export function OverlayPresence({
  children,
  onExited,
}: {
  children?: ReactNode;
  onExited?: () => void;
}) {
  const present = Children.toArray(children).length > 0;
  const [exited, setExited] = useState(!present);
  if (present && exited) setExited(false);
  if (!present && exited) return null;
  const presence: Presence = {
    visible: present,
    onExited: () => {
      if (present) return;
      setExited(true);
      onExited?.();
    },
  };
  return (
    <PresenceContext.Provider value={presence}>
      <LastContent live={present}>{children}</LastContent>
    </PresenceContext.Provider>
  );
}
