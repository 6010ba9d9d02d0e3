import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { backOr } from '@/components/header/safeBack';
import { IconButton } from '@/components/ui/IconButton';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface ChatHeaderProps {
  title: string;
  subtitle: string;
  avatar: ReactNode;
  /** Opens the page of the rider, club or event. */
  onPress?: () => void;
  actions?: ReactNode;
}

export function ChatHeader({ title, subtitle, avatar, onPress, actions }: ChatHeaderProps) {
  const identity = (
    <>
      {avatar}
      <View style={sheet.texts}>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.4} style={TYPE.title}>
          {title}
        </Text>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.4} style={TYPE.caption}>
          {subtitle}
        </Text>
      </View>
    </>
  );
  return (
    <View style={sheet.header}>
      <IconButton icon="back" label="Назад" onPress={() => backOr('/messages')} />
      {onPress ? (
        <Tap accessibilityLabel={title} onPress={onPress} style={sheet.identity}>
          {identity}
        </Tap>
      ) : (
        <View style={sheet.identity}>{identity}</View>
      )}
      {actions}
    </View>
  );
}

const sheet = StyleSheet.create({
  header: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: SPACE.xs,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  identity: {
    flex: 1,
    minWidth: 0,
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
  },
  texts: { flex: 1, minWidth: 0 },
});
