import { Pressable, Text, type StyleProp, type ViewStyle } from 'react-native';

import { media } from './mediaStyles';

interface UnavailableProps {
  style: StyleProp<ViewStyle>;
  onRetry: () => void;
}

export function Unavailable({ style, onRetry }: UnavailableProps) {
  return (
    <Pressable accessibilityRole="button" onPress={onRetry} style={style}>
      <Text style={media.note}>Вложение недоступно · повторить</Text>
    </Pressable>
  );
}
