/*
 * Draws the support team's symbol on a round white disc of any size, 48 by default.
 */
import { Image } from 'expo-image';
import { StyleSheet, View } from 'react-native';

const SYMBOL = require('@/assets/branding/velq-support-symbol.png') as number;

/** The team has one face. */
export function SupportAvatar({ size = 48 }: { size?: number }) {
  // At size 48 the symbol's box is 31.2 wide and the disc's radius 24, so the symbol keeps clear
  // of the edge.
  const inner = size * 0.65;
  return (
    <View style={[sheet.disc, { width: size, height: size, borderRadius: size / 2 }]}>
      <Image
        source={SYMBOL}
        accessibilityLabel="VELQ"
        contentFit="contain"
        tintColor="#111"
        style={{ width: inner, height: inner }}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center', backgroundColor: '#fff' },
});
