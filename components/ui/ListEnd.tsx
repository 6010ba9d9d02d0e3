import { StyleSheet, View } from 'react-native';

import { Button } from './Button';
import { ErrorText } from './ErrorText';
import { PAGE, SPACE } from './tokens';

interface ListEndProps {
  /** Nothing is drawn once all rows are there. */
  more: boolean;
  loading: boolean;
  /** Why the next rows didn't come. */
  error?: string | null;
  /** Loads the next rows, also after a failure. */
  onMore: () => void;
  title?: string;
  accessibilityLabel?: string;
  disabled?: boolean;
}

/** The way on to further rows of a long list, also for those who don't scroll. */
export function ListEnd({
  more,
  loading,
  error,
  onMore,
  title = 'Показать ещё',
  accessibilityLabel,
  disabled,
}: ListEndProps) {
  if (!more) return null;
  return (
    <View style={sheet.end}>
      <ErrorText text={error} />
      <Button
        title={error ? 'Повторить загрузку' : title}
        accessibilityLabel={error ? undefined : accessibilityLabel}
        kind="secondary"
        busy={loading}
        disabled={disabled}
        onPress={onMore}
      />
    </View>
  );
}

const sheet = StyleSheet.create({ end: { ...PAGE, gap: SPACE.m, paddingVertical: SPACE.l } });
