/*
 * Shows a text cut to three lines, with a control that unfolds and folds it again. Whether the
 * control is needed is guessed from the text at first and then settled by the measured height.
 * Layout can only switch it on, so another text needs a fresh instance.
 */
import { useState } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

const FOLDED_LINES = 3;
/**
 * Above this many characters the control is there from the first render, without waiting for the
 * layout.
 */
const SURELY_LONG = 180;

/** What riders say about themselves, folded to three lines. */
export function RiderBio({ text }: { text: string }) {
  const { fontScale } = useWindowDimensions();
  const [unfolded, setUnfolded] = useState(false);
  // Line breaks count too: four short lines split into 4 parts, which is more than 3. This is
  // worked out for the state at mount only.
  const [foldable, setFoldable] = useState(
    text.length > SURELY_LONG || text.split('\n').length > FOLDED_LINES,
  );
  return (
    <View>
      <Text
        numberOfLines={unfolded ? undefined : FOLDED_LINES}
        // The browser tells the height only. Half a line is room for rounding.
        onLayout={({ nativeEvent: { layout } }) => {
          // The line height grows with the font setting of the device, so it is scaled before
          // dividing: 90 high with lines of 20 at a scale of 1.5 makes 3. A folded text measures
          // about three lines however long it is, so three already count as foldable.
          const lines = layout.height / (TYPE.body.lineHeight * fontScale);
          if (lines > FOLDED_LINES - 0.5) setFoldable(true);
        }}
        style={TYPE.body}
      >
        {text}
      </Text>
      {foldable ? (
        <Tap
          accessibilityState={{ expanded: unfolded }}
          aria-expanded={unfolded}
          onPress={() => setUnfolded(!unfolded)}
          style={sheet.control}
        >
          <Text style={sheet.link}>{unfolded ? 'Свернуть описание' : 'Читать полностью'}</Text>
        </Tap>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  control: { minHeight: TARGET.least, justifyContent: 'center', alignSelf: 'flex-start' },
  link: { ...TYPE.strong, color: COLORS.accent },
});
