import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';

import { TextField } from '@/components/ui/TextField';

interface FieldProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
  multiline?: boolean;
  /** What is typed is a number, with or without a fraction. */
  number?: 'whole' | 'decimal';
  max?: number;
  hint?: string;
  error?: string;
  disabled?: boolean;
  /** For the first field of a form that has to change. */
  focusOnError?: boolean;
}

/** An input of the guides' forms, which lead to what has to change. */
export function Field({
  value,
  onChange,
  number,
  max = 4000,
  error,
  disabled = false,
  focusOnError = false,
  ...field
}: FieldProps) {
  const input = useRef<TextInput>(null);
  const takesFocus = !!error && focusOnError && !disabled;
  useEffect(() => {
    if (takesFocus) input.current?.focus();
  }, [takesFocus]);
  return (
    <TextField
      ref={input}
      {...field}
      value={value}
      onChangeText={onChange}
      keyboardType={
        number && { whole: 'number-pad' as const, decimal: 'decimal-pad' as const }[number]
      }
      maxLength={max}
      error={error}
      editable={!disabled}
      accessibilityHint={error ?? field.hint}
    />
  );
}
