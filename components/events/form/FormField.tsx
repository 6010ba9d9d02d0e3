/*
 * Binds one text of the draft to a TextField: value and error are read under the same name, and
 * typed text goes back through form.field.
 */
import { TextField } from '@/components/ui/TextField';
import type { EventDraft } from '@/lib/events/eventDraft';

import type { EventFormState } from './useEventForm';

/**
 * Maps each key to itself or to never, then reads the union; `-?` keeps optional keys from adding
 * undefined to it.
 */
type TextName = {
  [Name in keyof EventDraft]-?: EventDraft[Name] extends string ? Name : never;
}[keyof EventDraft];

interface FormFieldProps {
  form: EventFormState;
  name: Exclude<TextName, 'date' | 'time' | 'endDate' | 'endTime'>;
  label: string;
  hint?: string;
  maxLength: number;
  multiline?: boolean;
}

/** An input for one text of the event. */
export function FormField({ form, name, label, hint, maxLength, multiline }: FormFieldProps) {
  // For official_url and gpx_url the keyboard suits links, and capitals and autocorrection, which
  // would spoil an address, are off.
  const isUrl = name.includes('url');
  return (
    <TextField
      label={label}
      hint={hint}
      hintFirst
      error={form.errors[name]}
      value={form.draft[name]}
      onChangeText={(text) => form.field(name, text as never)}
      editable={!form.disabled}
      maxLength={maxLength}
      multiline={multiline}
      submitBehavior={multiline ? 'newline' : 'blurAndSubmit'}
      returnKeyType={multiline ? undefined : 'done'}
      inputMode={isUrl ? 'url' : 'text'}
      autoCapitalize={isUrl ? 'none' : 'sentences'}
      autoCorrect={!isUrl}
    />
  );
}
