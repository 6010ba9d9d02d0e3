import type { ReactNode } from 'react';

import type { RideActions } from './RidePanelActions';
import { RidePanelBelow } from './RidePanelBelow';
import { RidePanelBeside } from './RidePanelBeside';

export interface RidePanelProps extends RideActions {
  /** Whether the details are open; `onExpand` asks the owner to change that. */
  expanded: boolean;
  onExpand: (expanded: boolean) => void;
  /** Seconds of active recording. */
  elapsed: number;
  /** Metres. */
  distance: number;
  /** "27 км/ч", or a dash. */
  speed: string;
  /** The details. */
  children: ReactNode;
  /** The status and the warnings: only where the panel stands beside the map. */
  header?: ReactNode;
  warning?: ReactNode;
  /** One more control beside the speed, likewise. */
  accessory?: ReactNode;
  landscape?: boolean;
}

/** The figures of the running ride and what can be done with it. */
export function RidePanel({ landscape = false, ...props }: RidePanelProps) {
  return landscape ? <RidePanelBeside {...props} /> : <RidePanelBelow {...props} />;
}
