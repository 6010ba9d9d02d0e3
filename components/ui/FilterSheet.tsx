import type { ReactNode } from 'react';

import { Sheet } from './Sheet';

export interface FilterSheetProps {
  title: string;
  onClose: () => void;
  children: ReactNode;
  footer?: ReactNode;
  avoidKeyboard?: boolean;
}

/** The sheet of filters and other choices. */
export function FilterSheet(props: FilterSheetProps) {
  return <Sheet {...props} />;
}
