import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { Choice } from './Choice';
import { ui } from './filterStyles';

interface ChoicesProps<Key extends string> {
  title: string;
  /** In the order of the choice. */
  options: Readonly<Record<Key, string>>;
  value: Key;
  onChange: (key: Key) => void;
  /** Between the heading and the choices. */
  hint?: string;
  disabled?: boolean;
  children?: ReactNode;
}

/** One of several, under its heading, in a sheet of filters. */
export function Choices<Key extends string>({
  title,
  options,
  value,
  onChange,
  hint,
  disabled,
  children,
}: ChoicesProps<Key>) {
  return (
    <>
      <Text style={ui.label}>{title}</Text>
      {hint ? <Text style={ui.hint}>{hint}</Text> : null}
      <View accessibilityRole="radiogroup" accessibilityLabel={title} style={ui.wrap}>
        {(Object.keys(options) as Key[]).map((key) => (
          <Choice
            key={key}
            label={options[key]}
            selected={key === value}
            disabled={disabled}
            onPress={() => onChange(key)}
          />
        ))}
      </View>
      {children}
    </>
  );
}
