/*
 * Draws placeholder shapes laid out like the profile editor, with a round photo (a radius of 44 on
 * a side of 88) beside two lines and four fields below. The outer view is one accessible element
 * marked busy, so a screen reader announces a single loading label and doesn't step through the
 * shapes.
 */
import { StyleSheet, View } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { Skeleton } from '@/components/ui/Skeleton';
import { RADIUS, SPACE } from '@/components/ui/tokens';

/** The photo and the first fields, before the profile is there. */
export function ProfileEditorSkeleton() {
  return (
    <View
      accessible
      accessibilityLabel="Загрузка…"
      accessibilityState={{ busy: true }}
      style={[styles.content, sheet.content]}
    >
      <View style={sheet.row}>
        <Skeleton width={88} height={88} radius={44} />
        <View style={sheet.lines}>
          <Skeleton width="60%" height={22} />
          <Skeleton width="44%" height={18} />
        </View>
      </View>
      {[52, 52, 64, 112].map((height, field) => (
        <View key={field} style={sheet.field}>
          <Skeleton width="32%" height={14} />
          <Skeleton height={height} radius={RADIUS.card} />
        </View>
      ))}
    </View>
  );
}

/**
 * Stands after the shared styles.content in the array, so a gap set in both is taken from here.
 */
const sheet = StyleSheet.create({
  content: { gap: SPACE.xl },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.l },
  lines: { flex: 1, gap: SPACE.m },
  field: { gap: SPACE.s },
});
