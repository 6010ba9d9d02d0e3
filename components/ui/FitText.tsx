import { Text } from 'react-native';

import type { FitTextProps } from './FitText.types';

/** One line that gets smaller in place of being cut off. */
export function FitText({ minimumFontScale = 0.6, ...props }: FitTextProps) {
  return (
    <Text numberOfLines={1} adjustsFontSizeToFit minimumFontScale={minimumFontScale} {...props} />
  );
}
