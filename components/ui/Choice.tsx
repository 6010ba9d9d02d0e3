import { Text } from 'react-native';

import { ui } from './filterStyles';
import { Tap } from './Tap';

interface ChoiceProps {
  label: string;
  selected: boolean;
  onPress: () => void;
  disabled?: boolean;
  /** Several of the group can be chosen at once. */
  many?: boolean;
  /** Where the label alone doesn't say enough without what stands around it. */
  accessibilityLabel?: string;
}

/** One pill of a group of choices. */
export function Choice({
  label,
  selected,
  onPress,
  disabled = false,
  many = false,
  accessibilityLabel = label,
}: ChoiceProps) {
  return (
    <Tap
      accessibilityRole={many ? 'checkbox' : 'radio'}
      accessibilityLabel={accessibilityLabel}
      accessibilityState={{ checked: selected }}
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      style={[ui.choice, selected && ui.selected]}
    >
      <Text style={[ui.choiceText, selected && ui.selectedText]}>{label}</Text>
    </Tap>
  );
}
