import { TextField, type TextFieldProps } from '@/components/ui/TextField';

interface GarageFieldProps extends Pick<
  TextFieldProps,
  'label' | 'value' | 'onChangeText' | 'placeholder' | 'multiline'
> {
  numeric?: boolean;
}

/** An input that takes no more than an event of the garage can hold. */
export function GarageField({ numeric = false, ...field }: GarageFieldProps) {
  return (
    <TextField
      {...field}
      keyboardType={numeric ? 'decimal-pad' : 'default'}
      maxLength={field.multiline ? 4000 : 160}
    />
  );
}
