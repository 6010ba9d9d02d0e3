/*
 * Draws a one-line title with a close button after it. The title takes the width that is left and
 * is cut when too long, so the button keeps its place and its full touch size. The caller's style
 * comes last and can override the row's own.
 */
import { StyleSheet, Text, View, type StyleProp, type ViewStyle } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { TARGET, TYPE } from '@/components/ui/tokens';

interface PanelHeadingProps {
  title: string;
  closeLabel: string;
  onClose: () => void;
  style?: StyleProp<ViewStyle>;
}

/** Over what lies on the map of a ride, and the way to be rid of it. */
export function PanelHeading({ title, closeLabel, onClose, style }: PanelHeadingProps) {
  return (
    <View style={[sheet.heading, style]}>
      <Text accessibilityRole="header" numberOfLines={1} style={sheet.title}>
        {title}
      </Text>
      <Tap accessibilityLabel={closeLabel} onPress={onClose} style={sheet.close}>
        <Icon name="close" size={20} />
      </Tap>
    </View>
  );
}

const sheet = StyleSheet.create({
  heading: { flexDirection: 'row', alignItems: 'center' },
  title: { ...TYPE.title, flex: 1 },
  close: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
