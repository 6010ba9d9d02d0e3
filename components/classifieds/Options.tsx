/*
 * Offers a list of plain strings as a `Choices` control. `textChoices` maps each text to itself,
 * so `choose` receives the very text that was shown.
 */
import { View } from 'react-native';

import { Choices } from '@/components/ui/Choices';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE } from '@/components/ui/tokens';

import { textChoices } from './textChoices';

interface OptionsProps {
  label: string;
  /**
   * Texts must differ: each becomes an object key, so duplicates collapse into one choice.
   */
  choices: readonly string[];
  selected: string | undefined;
  choose: (choice: string) => void;
  error?: string;
}

/** One of several texts, in a form. */
export function Options({ label, choices, selected = '', choose, error }: OptionsProps) {
  return (
    <View style={{ gap: SPACE.s }}>
      <Choices title={label} options={textChoices(choices)} value={selected} onChange={choose}>
        <ErrorText small text={error} />
      </Choices>
    </View>
  );
}
