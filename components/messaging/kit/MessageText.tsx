import { StyleSheet, Text, type TextProps } from 'react-native';

import { openLink } from '@/components/ui/openLink';
import { COLORS } from '@/lib/config/palette';
import { takeTap } from '@/lib/platform/taps';

/** What ends the sentence around a link isn't part of it. */
const LINK = /(https?:\/\/[^\s<>"«»]*[^\s<>"«»()[\].,:;!?…'])/i;

export const hasLinks = (text: string) => LINK.test(text);

interface MessageTextProps extends Pick<TextProps, 'style'> {
  text: string;
  /** Also over a link, which takes the touch from the bubble. */
  onLongPress?: () => void;
}

/** A text in which links can be pressed. */
export function MessageText({ text, style, onLongPress }: MessageTextProps) {
  return (
    <Text style={style}>
      {text.split(LINK).map((part, index) =>
        index % 2 === 0 ? (
          part
        ) : (
          <Text
            key={index}
            accessibilityRole="link"
            onPress={(event) => takeTap(event) && openLink(part)}
            onLongPress={onLongPress}
            style={sheet.link}
          >
            {part}
          </Text>
        ),
      )}
    </Text>
  );
}

const sheet = StyleSheet.create({
  link: { color: COLORS.accent, textDecorationLine: 'underline' },
});
