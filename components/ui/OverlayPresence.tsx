import {
  Children,
  createContext,
  memo,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import type { ReactNode } from 'react';

interface Presence {
  visible: boolean;
  /** The overlay has left the screen. */
  onExited: () => void;
}

interface Stage extends Presence {
  /** Counts an overlay that plays an exit, until the returned function is called. */
  join: () => () => void;
}

const PresenceContext = createContext<Stage>({
  visible: true,
  onExited: () => {},
  join: () => () => {},
});

/** For an overlay that plays an exit: it stays until it calls `onExited`. */
export function useOverlayPresence(): Presence {
  const { join, ...presence } = useContext(PresenceContext);
  useEffect(() => join(), [join]);
  return presence;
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
 * `<OverlayPresence>{open && <Sheet />}</OverlayPresence>`. A plain `Modal` in it goes at once.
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
  const players = useRef(0);
  const join = () => {
    players.current += 1;
    return () => {
      players.current -= 1;
    };
  };
  if (present && exited) setExited(false);

  const exit = () => {
    if (present) return;
    setExited(true);
    onExited?.();
  };
  const exitUnplayed = useEffectEvent(() => {
    if (!exited && players.current === 0) exit();
  });
  useEffect(() => {
    if (!present) exitUnplayed();
  }, [present]);

  if (!present && exited) return null;
  return (
    <PresenceContext.Provider value={{ visible: present, onExited: exit, join }}>
      <LastContent live={present}>{children}</LastContent>
    </PresenceContext.Provider>
  );
}
