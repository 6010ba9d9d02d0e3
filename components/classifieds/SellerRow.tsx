/*
 * Draws one pressable row with an avatar, a name above a caption and a chevron, leaving the
 * destination to `onPress`.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface SellerRowProps {
  /**
   * Spoken after the caption in one label, because the whole row is a single target. On screen a
   * long name is cut to one line.
   */
  name: string;
  /** Where a press leads. */
  caption: string;
  size: number;
  /** The name heads what follows. */
  heading?: boolean;
  onPress: () => void;
}

/** Whose listing this is. */
export function SellerRow({ name, caption, size, heading = false, onPress }: SellerRowProps) {
  return (
    <Tap accessibilityLabel={`${caption}: ${name}`} onPress={onPress} style={sheet.row}>
      <Avatar name={name} size={size} />
      <View style={sheet.texts}>
        <Text
          accessibilityRole={heading ? 'header' : undefined}
          numberOfLines={1}
          style={TYPE.title}
        >
          {name}
        </Text>
        <Text style={TYPE.caption}>{caption}</Text>
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
}

/**
 * `minWidth: 0` together with `flex: 1` lets the texts shrink, so a long name is shortened instead
 * of pushing the chevron out of the row.
 */
const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  texts: { flex: 1, minWidth: 0 },
});
