import { TextField } from '@/components/ui/TextField';

interface FieldProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
  multiline?: boolean;
  error?: string;
  disabled?: boolean;
  placeholder?: string;
  hint?: string;
}

/** A text about the rider, in whole sentences. */
export function Field({ onChange, disabled = false, ...field }: FieldProps) {
  return (
    <TextField {...field} autoCapitalize="sentences" editable={!disabled} onChangeText={onChange} />
  );
}
