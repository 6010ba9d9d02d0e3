import { Text, type StyleProp, type ViewStyle } from 'react-native';

import { Tap } from '@/components/ui/Tap';

import { media } from './mediaStyles';

interface UnavailableProps {
  style: StyleProp<ViewStyle>;
  onRetry: () => void;
}

export function Unavailable({ style, onRetry }: UnavailableProps) {
  return (
    <Tap onPress={onRetry} style={style}>
      <Text style={media.note}>Вложение недоступно · повторить</Text>
    </Tap>
  );
}
