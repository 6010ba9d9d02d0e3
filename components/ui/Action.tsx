import { Text } from 'react-native';

import { styles } from './accountStyles';
import { Tap } from './Tap';
import { TARGET } from './tokens';

interface ActionProps {
  title: string;
  onPress: () => void;
  disabled?: boolean;
  /** Where the title alone doesn't say what it acts on. */
  accessibilityLabel?: string;
}

/** A plain text button. */
export function Action({
  title,
  onPress,
  disabled = false,
  accessibilityLabel = title,
}: ActionProps) {
  return (
    <Tap
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      style={{ minHeight: TARGET.least, justifyContent: 'center' }}
    >
      <Text style={styles.link}>{title}</Text>
    </Tap>
  );
}
