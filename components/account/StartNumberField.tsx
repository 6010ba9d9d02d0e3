/*
 * Pairs a text field with a live plate below it. The parent owns the value: each edit leaves
 * through `onChange` and returns as `value`. The plate gets the text trimmed, because
 * `StartNumber` draws nothing for a value with spaces.
 */
import { View } from 'react-native';

import { TextField } from '@/components/ui/TextField';
import { SPACE } from '@/components/ui/tokens';
import { startNumberError } from '@/lib/account/riderIdentity';

import { StartNumber } from './StartNumber';

interface StartNumberFieldProps {
  value: string;
  onChange: (value: string) => void;
  error?: string | null;
  disabled?: boolean;
}

/** The optional start number, with the plate as other riders will see it. */
export function StartNumberField({
  value,
  onChange,
  error,
  disabled = false,
}: StartNumberFieldProps) {
  // An empty value shows no plate whatever `startNumberError` answers for it, since `StartNumber`
  // itself returns null for "".
  return (
    <View style={{ gap: SPACE.m }}>
      <TextField
        label="Стартовый номер"
        accessibilityHint="Необязательно. От одной до четырёх цифр. Ведущие нули сохраняются."
        hint="Ваш номер — часть вашей истории. Необязательно; можно изменить или убрать."
        error={error}
        value={value}
        onChangeText={onChange}
        keyboardType="number-pad"
        inputMode="numeric"
        maxLength={4}
        autoCorrect={false}
        placeholder="Например, 07"
        editable={!disabled}
      />
      {startNumberError(value) ? null : <StartNumber value={value.trim()} />}
    </View>
  );
}
