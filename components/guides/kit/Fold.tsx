import { useState, type ReactNode } from 'react';

import { Action } from '@/components/ui/Action';

interface FoldProps {
  /** On the text button while the part is closed … */
  title: string;
  /** … and while it is open. */
  closeTitle: string;
  children: ReactNode;
}

/** A part of a form or page that most don't need. */
export function Fold({ title, closeTitle, children }: FoldProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Action title={isOpen ? closeTitle : title} onPress={() => setOpen(!isOpen)} />
      {isOpen ? children : null}
    </>
  );
}
