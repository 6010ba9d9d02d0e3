import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { ui } from '@/components/ui/filterStyles';
import type { IntentFilters } from '@/lib/map/mapIntent';

/** What the filters of each context are given. */
export interface FilterProps {
  filters: IntentFilters;
  onChange: (patch: Partial<IntentFilters>) => void;
}

interface ChoicesProps<Key extends string> {
  title: string;
  /** In the order of the choice. */
  options: Readonly<Record<Key, string>>;
  value: Key;
  onChange: (key: Key) => void;
  children?: ReactNode;
}

/** One of several, under its heading. */
export function Choices<Key extends string>({
  title,
  options,
  value,
  onChange,
  children,
}: ChoicesProps<Key>) {
  return (
    <>
      <Text style={ui.label}>{title}</Text>
      <View accessibilityRole="radiogroup" accessibilityLabel={title} style={ui.wrap}>
        {(Object.keys(options) as Key[]).map((key) => (
          <Choice
            key={key}
            label={options[key]}
            selected={key === value}
            onPress={() => onChange(key)}
          />
        ))}
      </View>
      {children}
    </>
  );
}

export const DISCIPLINES = { all: 'Любая', mx: 'Мотокросс', enduro: 'Эндуро' } as const;
