import { Choice } from '@/components/ui/Choice';

interface GarageChipProps {
  title: string;
  selected: boolean;
  onPress: () => void;
  /** Several of the group can be chosen at once. */
  many?: boolean;
}

export function GarageChip({ title, ...choice }: GarageChipProps) {
  return <Choice label={title} {...choice} />;
}
