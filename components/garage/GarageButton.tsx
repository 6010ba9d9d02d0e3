import type { ComponentProps } from 'react';

import { Button } from '@/components/ui/Button';

type GarageButtonProps = Omit<ComponentProps<typeof Button>, 'kind'> & {
  /** Beside the one next step. */
  secondary?: boolean;
};

export function GarageButton({ secondary = false, ...button }: GarageButtonProps) {
  return <Button {...button} kind={secondary ? 'secondary' : 'primary'} />;
}
