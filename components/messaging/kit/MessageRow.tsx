import { memo, useEffect, useState, type ReactNode } from 'react';
import { Animated, StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { COLUMN, MOTION, RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { BUBBLE, CHAT_COLORS } from './chatStyles';
import { hasLinks, MessageText } from './MessageText';
import type { NewRows } from './newRows';
import { ReactionPills } from './ReactionPills';
import { clockTime, type TimelineMessage, type TimelineRow } from './timelineMessage';
import { useSwipeToReply } from './useSwipeToReply';

const ENTRY_MS = 180;
const HIGHLIGHT_MS = 900;

/** What all rows of a chat share. */
export interface RowSettings<Message extends TimelineMessage> {
  ownId: string;
  showsAuthors: boolean;
  newRows: NewRows;
  /** The system asks for less motion: rows appear at once. */
  isStill: boolean;
  /** The message that the rider has asked for: it stands out for a moment. */
  target: string | null;
  openMenu: (message: Message) => void;
  /** More inside the bubble, above the text. */
  renderContent?: (message: Message, openMenu: () => void) => ReactNode;
  onReaction?: (message: Message, emoji: string) => void;
  onReply?: (message: Message) => void;
  onQuotePress?: (id: string) => void;
  /** For messages whose own controls need the finger: a button opens the menu instead. */
  isInert?: (message: Message) => boolean;
}

interface MessageRowProps<Message extends TimelineMessage> extends TimelineRow<Message> {
  settings: RowSettings<Message>;
}

function Row<Message extends TimelineMessage>({
  message,
  day,
  joinsPrevious,
  joinsNext,
  settings,
}: MessageRowProps<Message>) {
  const { ownId, showsAuthors, onReaction, onReply, onQuotePress } = settings;
  const { author, text, reactions = [], quote } = message;
  const isOwn = author.id === ownId;
  const isInert = settings.isInert?.(message) ?? false;
  const swipe = useSwipeToReply(onReply && (() => onReply(message)));
  const opacity = useEntry(message.id, settings);
  const openMenu = () => settings.openMenu(message);
  const content = settings.renderContent?.(message, openMenu);

  return (
    <Animated.View style={[sheet.row, { opacity }, !joinsPrevious && sheet.apart]}>
      {day ? (
        <Text accessibilityRole="header" style={sheet.day}>
          {day}
        </Text>
      ) : null}
      <Animated.View style={[sheet.replyMark, { opacity: swipe.progress }]}>
        <Icon name="reply" size={22} color={COLORS.accent} />
      </Animated.View>
      <Animated.View
        {...swipe.handlers}
        style={[sheet.line, isOwn && sheet.own, { transform: [{ translateX: swipe.offset }] }]}
      >
        {showsAuthors && !isOwn ? (
          <View style={sheet.avatar}>
            {joinsNext ? null : (
              <Avatar uri={author.avatarUrl} name={author.name ?? ''} size={BUBBLE.avatar} />
            )}
          </View>
        ) : null}
        <View style={[sheet.block, isOwn && sheet.ownBlock]}>
          <Tap
            {...(isInert ? null : { onLongPress: openMenu, onContextMenu: openMenuBy(openMenu) })}
            accessibilityRole={undefined}
            accessible={!isInert && !content && !quote && !hasLinks(text)}
            tabIndex={-1}
            delayLongPress={350}
            style={() => [
              sheet.bubble,
              isOwn ? sheet.outgoing : sheet.incoming,
              joinsPrevious && (isOwn ? sheet.joinsTopRight : sheet.joinsTopLeft),
              joinsNext && (isOwn ? sheet.joinsBottomRight : sheet.joinsBottomLeft),
            ]}
          >
            {message.id === settings.target ? <Highlight /> : null}
            {showsAuthors && !isOwn && !joinsPrevious ? (
              <Text numberOfLines={1} style={sheet.author}>
                {author.name}
              </Text>
            ) : null}
            {quote ? <Quote {...quote} onPress={onQuotePress} /> : null}
            {content}
            <View style={sheet.textLine}>
              {text ? (
                <MessageText
                  text={text}
                  onLongPress={isInert ? undefined : openMenu}
                  style={[sheet.text, message.deleted && sheet.deleted]}
                />
              ) : null}
              {isInert ? <MenuButton onPress={openMenu} /> : null}
              <MessageState message={message} isOwn={isOwn} />
            </View>
          </Tap>
          {reactions.length > 0 ? (
            <ReactionPills
              reactions={reactions}
              ownId={ownId}
              onPress={onReaction && ((emoji) => onReaction(message, emoji))}
            />
          ) : null}
        </View>
      </Animated.View>
    </Animated.View>
  );
}

/** A new message in the list must not draw all others anew. */
export const MessageRow = memo(Row) as typeof Row;

/** The browser's menu would cover ours. */
function openMenuBy(openMenu: () => void) {
  return (event: { preventDefault: () => void }) => {
    event.preventDefault();
    openMenu();
  };
}

/** A message that has just come appears with a short fade, once. */
function useEntry(
  id: string,
  { newRows, isStill }: Pick<RowSettings<TimelineMessage>, 'newRows' | 'isStill'>,
): Animated.Value {
  const [isNew] = useState(() => newRows.takeArrival(id) && !isStill);
  const [opacity] = useState(() => new Animated.Value(isNew ? 0 : 1));
  useEffect(() => {
    if (!isNew) return;
    const animation = Animated.timing(opacity, {
      toValue: 1,
      duration: ENTRY_MS,
      useNativeDriver: MOTION.nativeDriver,
    });
    animation.start();
    return () => animation.stop();
  }, [isNew, opacity]);
  return opacity;
}

function Highlight() {
  const [opacity] = useState(() => new Animated.Value(0.35));
  useEffect(() => {
    const animation = Animated.timing(opacity, {
      toValue: 0,
      delay: HIGHLIGHT_MS,
      duration: HIGHLIGHT_MS,
      useNativeDriver: MOTION.nativeDriver,
    });
    animation.start();
    return () => animation.stop();
  }, [opacity]);
  return <Animated.View pointerEvents="none" style={[sheet.highlight, { opacity }]} />;
}

function MenuButton({ onPress }: { onPress: () => void }) {
  return (
    <Tap
      accessibilityLabel="Действия с сообщением"
      hitSlop={{ top: 8, bottom: 16, left: 16, right: 8 }}
      onPress={onPress}
      style={sheet.menuButton}
    >
      <Icon name="more" size={20} color={CHAT_COLORS.detail} />
    </Tap>
  );
}

interface QuoteProps {
  id: string;
  text: string;
  author: string;
  onPress?: (id: string) => void;
}

function Quote({ id, text, author, onPress }: QuoteProps) {
  return (
    <Tap
      accessibilityLabel={`Показать сообщение: ${author}, ${text}`}
      disabled={!onPress}
      onPress={() => onPress?.(id)}
      style={() => sheet.quote}
    >
      <Text numberOfLines={1} style={sheet.quoteAuthor}>
        {author}
      </Text>
      <Text numberOfLines={2} style={sheet.quoteText}>
        {text}
      </Text>
    </Tap>
  );
}

function MessageState({ message, isOwn }: { message: TimelineMessage; isOwn: boolean }) {
  const { createdAt, pending, sent, received } = message;
  const state = pending
    ? ({ icon: 'clock', label: 'Отправляется' } as const)
    : received
      ? ({ icon: 'read', label: 'Прочитано' } as const)
      : sent
        ? ({ icon: 'check', label: 'Отправлено' } as const)
        : null;
  return (
    <View style={sheet.state}>
      <Text style={sheet.time}>{clockTime(createdAt)}</Text>
      {isOwn && state ? (
        <View role="img" accessibilityLabel={state.label}>
          <Icon
            name={state.icon}
            size={15}
            color={state.icon === 'read' ? COLORS.success : CHAT_COLORS.detail}
          />
        </View>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  row: { ...COLUMN, paddingHorizontal: SPACE.m, paddingTop: 2 },
  apart: { paddingTop: SPACE.s },
  day: {
    ...TYPE.caption,
    alignSelf: 'center',
    marginVertical: SPACE.s,
    paddingHorizontal: SPACE.m,
    paddingVertical: 3,
    borderRadius: RADIUS.pill,
    overflow: 'hidden',
    color: CHAT_COLORS.detail,
    backgroundColor: COLORS.surface,
  },
  replyMark: { position: 'absolute', right: SPACE.l, bottom: SPACE.m },
  line: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: SPACE.s,
    // The browser keeps scrolling up and down to itself and leaves the sideways swipe to us.
    touchAction: 'pan-y',
  } as object,
  own: { justifyContent: 'flex-end' },
  avatar: { width: BUBBLE.avatar },
  block: { maxWidth: '84%', flexShrink: 1, alignItems: 'flex-start' },
  ownBlock: { alignItems: 'flex-end' },
  bubble: {
    maxWidth: '100%',
    minWidth: 72,
    gap: SPACE.xs,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.s,
    borderRadius: BUBBLE.radius,
  },
  joinsTopLeft: { borderTopLeftRadius: BUBBLE.joined },
  joinsTopRight: { borderTopRightRadius: BUBBLE.joined },
  joinsBottomLeft: { borderBottomLeftRadius: BUBBLE.joined },
  joinsBottomRight: { borderBottomRightRadius: BUBBLE.joined },
  highlight: {
    ...StyleSheet.absoluteFill,
    borderRadius: BUBBLE.radius,
    backgroundColor: COLORS.accent,
  },
  incoming: { backgroundColor: CHAT_COLORS.incoming },
  outgoing: { backgroundColor: CHAT_COLORS.outgoing },
  author: { ...TYPE.caption, fontWeight: '600', color: CHAT_COLORS.author },
  // The time stands beside a short text, and under a long one.
  textLine: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-end',
    justifyContent: 'flex-end',
    columnGap: SPACE.s,
  },
  text: { ...TYPE.body, fontSize: 16, lineHeight: 22, flexGrow: 1, maxWidth: '100%' },
  deleted: { color: CHAT_COLORS.detail },
  menuButton: { height: 20, justifyContent: 'center', paddingHorizontal: SPACE.xs },
  state: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  time: { ...TYPE.caption, ...TABULAR, fontSize: 12, lineHeight: 16, color: CHAT_COLORS.detail },
  quote: {
    paddingHorizontal: SPACE.s,
    paddingVertical: SPACE.xs,
    borderLeftWidth: 3,
    borderLeftColor: CHAT_COLORS.author,
    borderRadius: RADIUS.small,
    backgroundColor: CHAT_COLORS.inset,
  },
  quoteAuthor: { ...TYPE.caption, fontWeight: '600', color: CHAT_COLORS.author },
  quoteText: { ...TYPE.caption, color: COLORS.text },
});
