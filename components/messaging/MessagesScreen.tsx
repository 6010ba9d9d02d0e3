/*
 * Lists the chats of one account, with search, filters, paging and the messages that still wait on
 * the device. A store made by createInbox holds the state: the controls call its methods, and the
 * screen redraws from what the store then holds. Waiting messages and the support row sit in the
 * list header, above the chats from the store. Tapping a line leads to the page for its kind of
 * chat, or to the new message page when there is no conversation yet.
 */
import { useFocusEffect, useRouter, type Href } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { FlatList, ScrollView, StyleSheet, Text, View, type TextInput } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';

import { openTab } from '@/components/header/tabVisit';
import { SupportInboxRow } from '@/components/support/SupportInboxRow';
import { AccountGate } from '@/components/ui/AccountGate';
import { Avatar } from '@/components/ui/Avatar';
import { Choice } from '@/components/ui/Choice';
import { Icon } from '@/components/ui/Icon';
import { IconButton } from '@/components/ui/IconButton';
import { ListEnd } from '@/components/ui/ListEnd';
import { Notice } from '@/components/ui/Notice';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SearchField } from '@/components/ui/SearchField';
import { SkeletonRows } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { COLUMN, PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { createInbox, visibleQueue, type InboxFilter } from '@/lib/messaging/inbox';
import { messagePreview, type MessengerContext } from '@/lib/messaging/messagePayload';
import type { InboxItem } from '@/lib/messaging/messengerMessage';
import type { MessengerOutboxItem } from '@/lib/messaging/outbox';

import { InboxLine } from './InboxLine';

/**
 * Shown in this order. The empty value belongs to the choice of all chats, so an unfiltered list
 * still has one choice marked as selected.
 */
const FILTERS: readonly { value: InboxFilter; label: string }[] = [
  { value: '', label: 'Все' },
  { value: 'direct', label: 'Личные' },
  { value: 'event', label: 'Мероприятия' },
  { value: 'team', label: 'Клубы' },
  { value: 'unread', label: 'Непрочитанные' },
];

/**
 * Shared by the avatars, the round badges and the loading skeleton, so the text of the rows starts
 * at the same place in all of them. Half of it, 24, is the radius that makes the badge a circle.
 */
const AVATAR = 48;

/**
 * Maps a chat to its route. Both inbox rows and queued messages use it, as each carries a kind and
 * an id.
 */
function chatPage({ kind, id }: MessengerContext): Href {
  // Direct chats leave first, so the choice below is between team and event alone. Any kind added
  // later would land on the event page unless it gets a case of its own.
  if (kind === 'direct') return { pathname: '/messages/[id]', params: { id } };
  return {
    pathname: kind === 'team' ? '/messages/team/[id]' : '/messages/event/[id]',
    params: { id },
  };
}

/** All chats of the rider. */
export function MessagesScreen() {
  return (
    <AccountGate title="Сообщения">
      {(accountId) => <Inbox key={accountId} owner={accountId} />}
    </AccountGate>
  );
}

/**
 * Works for one account during its whole life. The key set by MessagesScreen remounts it when the
 * account changes, so the rows, query and filter of one account do not carry over to another.
 */
function Inbox({ owner }: { owner: string }) {
  const router = useRouter();
  const insets = useSafeAreaInsets();
  const search = useRef<TextInput>(null);
  // The initialiser runs on mount only, which gives a single inbox across renders. It does not
  // follow a changed `owner`; the remount takes care of that.
  const [inbox] = useState(() => createInbox(owner));
  // Subscribes to the whole state, because visibleQueue further down needs all of it and not just
  // the fields picked out here.
  const state = useStore(inbox.store);
  // `loading` tells which kind of load is running: "initial" shows the skeleton, "refresh" the
  // pull spinner and "more" the busy footer. A refresh therefore leaves the present rows in view.
  const { rows, query, filter, loading, error, more, isSaved } = state;
  // What start() returns goes to React as the cleanup of the effect, so it has to stay the
  // returned value of this arrow function.
  useEffect(() => inbox.start(), [inbox]);
  // useFocusEffect runs again whenever it is given a new function. Without useCallback, focus()
  // would be called after every render and not just when the screen gains focus.
  useFocusEffect(useCallback(() => inbox.focus(), [inbox]));

  // Row keys join kind and id, so an event and a club with the same id do not clash. A queued
  // message with a `peer` has no conversation to open and goes to the new message page; the others
  // open their chat. When the list is empty because of an error, the notice in the header speaks
  // alone, and the text about having no chats is held back.
  return (
    <View style={sheet.screen}>
      <View style={sheet.search}>
        <View style={sheet.field}>
          <SearchField
            ref={search}
            label="Поиск чатов"
            placeholder="Поиск чатов"
            text={query}
            onChange={inbox.setQuery}
          />
        </View>
        <IconButton
          icon="edit"
          label="Новый диалог"
          color={COLORS.accent}
          onPress={() => openTab('/(tabs)/people')}
        />
      </View>
      <View style={COLUMN}>
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          accessibilityRole="radiogroup"
          accessibilityLabel="Какие чаты показать"
          contentContainerStyle={sheet.filters}
        >
          {FILTERS.map(({ value, label }) => (
            <Choice
              key={value}
              label={label}
              selected={value === filter}
              onPress={() => inbox.setFilter(value)}
            />
          ))}
        </ScrollView>
      </View>
      <FlatList
        data={rows}
        keyExtractor={({ kind, id }) => `${kind}:${id}`}
        renderItem={({ item }) => (
          <View style={PAGE}>
            <ChatLine item={item} onPress={() => router.push(chatPage(item))} />
          </View>
        )}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        refreshControl={
          <PullToRefresh
            refreshing={loading === 'refresh'}
            onRefresh={() => void inbox.refresh()}
          />
        }
        ListHeaderComponent={
          <View style={PAGE}>
            <SupportInboxRow owner={owner} query={query} filter={filter} />
            {error ? <Notice icon="offline" tone="warning" text={error} /> : null}
            {/* The line is always there: the rows must not jump when the server has answered. */}
            <Text style={sheet.saved}>{isSaved ? 'Показан сохранённый список.' : '\u00a0'}</Text>
            {visibleQueue(state).map((item) => (
              <QueuedLine
                key={item.id}
                item={item}
                onPress={() =>
                  router.push(
                    item.peer
                      ? { pathname: '/messages/new', params: { peer: item.peer } }
                      : chatPage(item.context),
                  )
                }
              />
            ))}
          </View>
        }
        ListEmptyComponent={
          <View style={PAGE}>
            {loading === 'initial' ? (
              <SkeletonRows picture={AVATAR} />
            ) : error ? null : (
              <EmptyState
                icon="messages"
                title={query ? 'Чаты не найдены' : 'Здесь появится ваша переписка'}
                text="Личные диалоги, чаты выездов и клубов"
              />
            )}
          </View>
        }
        ListFooterComponent={
          <ListEnd
            more={more}
            title="Ещё чаты"
            loading={loading === 'more'}
            onMore={() => void inbox.loadMore()}
          />
        }
        contentContainerStyle={{ paddingBottom: insets.bottom + SPACE.l }}
      />
    </View>
  );
}

/**
 * Turns an inbox item into the strings of InboxLine. A pending request hides the preview behind a
 * fixed text, and an empty preview gives way to an invitation to write.
 */
function ChatLine({ item, onPress }: { item: InboxItem; onPress: () => void }) {
  // A missing picture is handled by kind: an event gets the round icon badge, while a direct or
  // club chat goes to Avatar, which is also given the title and one initial.
  const { kind, title, avatar_url: picture, status, preview } = item;
  return (
    <InboxLine
      avatar={
        kind === 'event' && !picture ? (
          <View style={sheet.badge}>
            <Icon name="messages" size={22} color={COLORS.textSecondary} />
          </View>
        ) : (
          <Avatar uri={picture} name={title} size={AVATAR} initials={1} />
        )
      }
      title={title}
      text={status === 'pending' ? 'Запрос на переписку' : preview || 'Начните разговор'}
      date={new Date(item.updated_at).toLocaleDateString('ru-RU', {
        day: 'numeric',
        month: 'short',
      })}
      unread={item.unread_count}
      onPress={onPress}
    />
  );
}

interface QueuedLineProps {
  /**
   * No unread count is passed on for it, so the line keeps the quiet colours.
   */
  item: MessengerOutboxItem;
  onPress: () => void;
}

/** A message that is still on this device. */
function QueuedLine({ item, onPress }: QueuedLineProps) {
  // Any state other than "failed" reads as being on its way. A failed message is not sent again
  // from here: the tap opens the chat, where that can be done.
  const hasFailed = item.state === 'failed';
  return (
    <InboxLine
      avatar={
        <View style={sheet.badge}>
          <Icon
            name={hasFailed ? 'alert' : 'clock'}
            size={22}
            color={hasFailed ? COLORS.danger : COLORS.textSecondary}
          />
        </View>
      }
      title={messagePreview(item.payload)}
      text={
        hasFailed ? 'Не отправлено · открыть для повтора' : 'Сохранено на устройстве · отправляется'
      }
      onPress={onPress}
    />
  );
}

/**
 * `filters` pads the inside of the horizontal scroller and not its frame, so the choices can slide
 * up to the edge of the column.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  search: {
    ...PAGE,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingTop: SPACE.s,
  },
  field: { flex: 1 },
  filters: { gap: SPACE.s, paddingHorizontal: SPACE.l, paddingVertical: SPACE.m },
  saved: { ...TYPE.caption, textAlign: 'center' },
  badge: {
    width: AVATAR,
    height: AVATAR,
    borderRadius: AVATAR / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surface,
  },
});
