/*
 * Shows the title of a listing as one pressable strip that opens the listing's page. It needs only
 * the reference that travels with the message and loads nothing itself, so the title is the one
 * stored there.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ListingReference } from '@/lib/messaging/listingQuestion';

import { CHAT_COLORS } from '../kit/chatStyles';

/** The listing that a message asks about. */
export function ListingSnippet({ listing }: { listing: ListingReference }) {
  const router = useRouter();
  // The whole strip is the target, and its label names the listing, so a screen reader says where
  // the press leads. The id fills the `[id]` part of the route.
  return (
    <Tap
      accessibilityLabel={`Открыть объявление: ${listing.title}`}
      onPress={() => router.push({ pathname: '/classifieds/[id]', params: { id: listing.id } })}
      style={({ pressed }) => [sheet.snippet, pressed && { opacity: 0.7 }]}
    >
      <View style={sheet.texts}>
        <Text style={sheet.caption}>Объявление</Text>
        <Text numberOfLines={2} style={TYPE.strong}>
          {listing.title}
        </Text>
      </View>
      <Icon name="chevron" size={20} color={CHAT_COLORS.detail} />
    </Tap>
  );
}

/**
 * The texts take the free width and may shrink, so a long title wraps to two lines and is then
 * cut, with the chevron still in view.
 */
const sheet = StyleSheet.create({
  snippet: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.xs,
    borderLeftWidth: 3,
    borderLeftColor: COLORS.accent,
    borderRadius: RADIUS.small,
    backgroundColor: CHAT_COLORS.inset,
  },
  texts: { flex: 1, minWidth: 0 },
  caption: { ...TYPE.caption, color: CHAT_COLORS.detail },
});
