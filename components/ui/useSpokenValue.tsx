import { useId } from 'react';
import { Platform, StyleSheet, Text } from 'react-native';

/**
 * What screen readers say after the label of a button. Browsers know no value of a button: there a
 * text that nobody sees describes it. Give the button `props` and put `text` inside it.
 */
export function useSpokenValue(value: string | undefined) {
  const id = useId();
  if (value === undefined) return { props: {}, text: null };
  if (Platform.OS !== 'web') return { props: { accessibilityValue: { text: value } }, text: null };
  return {
    props: { 'aria-describedby': id },
    text: (
      <Text id={id} style={sheet.unseen}>
        {value}
      </Text>
    ),
  };
}

const sheet = StyleSheet.create({ unseen: { display: 'none' } });
