import { Image } from 'expo-image';
import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

interface AvatarProps {
  uri?: string | null;
  name: string;
  size: number;
  /** How many initials stand in for a missing photo. */
  initials?: number;
  /** The initials are written as in the name, not in capitals. */
  asWritten?: boolean;
  accessibilityLabel?: string;
}

function initialsOf(name: string, count: number): string {
  const letters = name
    .trim()
    .split(/\s+/)
    .slice(0, count)
    .map((word) => [...word][0] ?? '');
  return letters.join('') || 'Р';
}

/** A rider's photo; the initials show until it has loaded, and when there is none. */
export function Avatar({
  uri,
  name,
  size,
  initials = 2,
  asWritten = false,
  accessibilityLabel,
}: AvatarProps) {
  const letters = initialsOf(name, initials);
  return (
    <View style={[sheet.circle, { width: size, height: size, borderRadius: size / 2 }]}>
      <Text
        allowFontScaling={false}
        aria-hidden
        importantForAccessibility="no"
        style={[sheet.initials, { fontSize: size * 0.36 }]}
      >
        {asWritten ? letters : letters.toUpperCase()}
      </Text>
      {uri ? (
        <Image
          source={uri}
          contentFit="cover"
          cachePolicy="memory-disk"
          recyclingKey={uri}
          transition={0}
          accessibilityLabel={accessibilityLabel ?? `Фото ${name}`}
          style={StyleSheet.absoluteFill}
        />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  circle: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: COLORS.surfaceLight,
  },
  initials: { fontWeight: '600', color: COLORS.text },
});
