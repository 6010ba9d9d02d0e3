import { Modal, type ModalProps } from 'react-native';

import { useIsInFront } from '@/lib/platform/useIsInFront';

interface PageModalProps extends ModalProps {
  /** What the browser's screen readers call the window; the phone's read its heading. */
  label: string | undefined;
}

/**
 * A window lies over all pages, whichever opened it. This one hides while another page is in front, as
 * when a push was tapped, and is there again when the rider comes back.
 */
export function PageModal({ label, visible = true, ...props }: PageModalProps) {
  const isInFront = useIsInFront();
  return <Modal {...props} aria-label={label} visible={visible && isInFront} />;
}
