import { Modal, type ModalProps } from 'react-native';

import { useIsInFront } from '@/lib/platform/useIsInFront';

/**
 * A window lies over all pages, whichever opened it. This one hides while another page is in front, as
 * when a push was tapped, and is there again when the rider comes back.
 */
export function PageModal({ visible = true, ...props }: ModalProps) {
  const isInFront = useIsInFront();
  return <Modal {...props} visible={visible && isInFront} />;
}
