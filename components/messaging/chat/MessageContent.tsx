/*
 * Draws the parts of a message that are not plain text: a listing, a place, attachments, and files
 * still waiting to be sent. A message comes either from the server (`domain`) or from the outbox
 * (`queued`), and the parts shown follow from which of the two is set. The same distinction
 * decides whether a bubble has controls of its own, which the timeline asks before it leaves a
 * press to the list.
 */
import { Image } from 'expo-image';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { LocationPayload } from '@/lib/messaging/messagePayload';
import type { MediaFile, MessengerOutboxItem } from '@/lib/messaging/outbox';
import { pendingMessageStatus } from '@/lib/messaging/timelineOrder';
import { useFileAddress } from '@/components/ui/useFileAddress';
import { useNow } from '@/lib/time/useNow';

import { ListingSnippet } from '../composer/ListingSnippet';
import { BUBBLE, CHAT_COLORS } from '../kit/chatStyles';
import { MediaMessage } from '../media/MediaMessage';
import { media } from '../media/mediaStyles';
import type { ChatMessage } from './chatMessages';

interface MessageContentProps {
  message: ChatMessage;
  onOpenMenu: () => void;
  onOpenPoint: (point: LocationPayload) => void;
}

/** Whether the bubble has controls of its own, which a long press would get in the way of. */
export function hasOwnControls({ domain, queued }: ChatMessage): boolean {
  // A queued message has at least its status line to press, even when it is text alone.
  if (queued) return true;
  return (
    !!domain && !domain.deleted_at && (domain.attachments.length > 0 || !!domain.payload.location)
  );
}

/** What a message carries beside its text; nothing for most of them. */
export function MessageContent({ message, onOpenMenu, onOpenPoint }: MessageContentProps) {
  const { domain, queued, listing } = message;
  // A deleted message is treated as if it had no server side, so its place and attachments vanish
  // together. `hasOwnControls` makes the same exception; the two have to agree, or a bubble would
  // be inert with nothing in it to press.
  const shown = domain?.deleted_at ? undefined : domain;
  // The server's place comes first, the queued one stands in while the message waits.
  const point = shown?.payload.location ?? queued?.payload.location;
  return (
    <View style={sheet.content}>
      {listing ? <ListingSnippet listing={listing} /> : null}
      {point ? <Place point={point} onPress={() => onOpenPoint(point)} /> : null}
      {shown?.attachments.map((attachment) => (
        <MediaMessage key={attachment.id} attachment={attachment} />
      ))}
      {queued?.files.map((file) => (
        <QueuedFile key={file.id} file={file} />
      ))}
      {queued ? <QueueState item={queued} onPress={onOpenMenu} /> : null}
    </View>
  );
}

/**
 * An empty label falls back to a general one. Coordinates are cut to five decimals, about a metre
 * of latitude: 55.7512345 reads 55.75123, and 55.7 reads 55.70000.
 */
function Place({ point, onPress }: { point: LocationPayload; onPress: () => void }) {
  return (
    <Tap accessibilityLabel="Открыть метку" onPress={onPress} style={media.strip}>
      <Icon name="place" size={28} color={COLORS.accent} />
      <View style={sheet.texts}>
        <Text numberOfLines={2} style={TYPE.strong}>
          {point.label || 'Метка на карте'}
        </Text>
        <Text style={sheet.detail}>
          {point.latitude.toFixed(5)}, {point.longitude.toFixed(5)}
        </Text>
      </View>
    </Tap>
  );
}

/**
 * Images get a preview; the others get a strip with an icon and a name. Whatever is neither image
 * nor audio is named a video, so a new kind of file needs a branch here.
 */
function QueuedFile({ file }: { file: MediaFile }) {
  if (file.kind === 'image') return <QueuedPhoto uri={file.uri} />;
  return (
    <View style={media.strip}>
      <Icon name={file.kind === 'audio' ? 'microphone' : 'play'} color={CHAT_COLORS.detail} />
      <Text style={TYPE.body}>{file.kind === 'audio' ? 'Голосовое сообщение' : 'Видео'}</Text>
    </View>
  );
}

/**
 * A component of its own because it calls a hook: `QueuedFile` returns early depending on the
 * kind, and a hook there would have to run for sound and video as well.
 */
function QueuedPhoto({ uri }: { uri: string }) {
  const address = useFileAddress(uri);
  return (
    <View style={media.photo}>
      <Image
        source={address}
        contentFit="cover"
        accessibilityLabel="Фото из переписки"
        style={StyleSheet.absoluteFill}
      />
    </View>
  );
}

/**
 * Pressing does not retry by itself, even where the retry word is shown for a failed item. It
 * opens the message's menu, where `messageActions` offers the retry and, after a failure, the
 * removal.
 */
function QueueState({ item, onPress }: { item: MessengerOutboxItem; onPress: () => void }) {
  return (
    <Tap hitSlop={8} onPress={onPress} style={sheet.state}>
      <Text style={sheet.detail}>{pendingMessageStatus(item, useNow('minute'))}</Text>
      {item.state === 'failed' ? <Text style={sheet.retry}>Повторить</Text> : null}
    </Tap>
  );
}

/**
 * `minWidth: 0` lets the text column become narrower than its words, and the wrapping row lets the
 * retry word drop below a long status.
 */
const sheet = StyleSheet.create({
  content: { maxWidth: BUBBLE.content, gap: SPACE.xs },
  texts: { flex: 1, minWidth: 0 },
  detail: { ...TYPE.caption, ...TABULAR, color: CHAT_COLORS.detail },
  state: { flexDirection: 'row', flexWrap: 'wrap', columnGap: SPACE.s },
  retry: {
    ...TYPE.caption,
    fontWeight: '600',
    color: COLORS.text,
    textDecorationLine: 'underline',
  },
});
