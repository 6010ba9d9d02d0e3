/*
 * Searches one conversation in a full-screen modal and lists the hits page by page. The query and
 * the results belong to the parent: typing and loading both go out through `onFound` and come back
 * as `found`. A new search starts from an empty list, while the footer button continues from the
 * last hit shown. Choosing a hit reports its id and leaves closing the window to the parent.
 */
import { useRef } from 'react';
import { FlatList, Keyboard, StyleSheet, Text, View, type TextInput } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { IconButton } from '@/components/ui/IconButton';
import { typeInNewWindow } from '@/components/ui/keyboard';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { Tap } from '@/components/ui/Tap';
import { TextField } from '@/components/ui/TextField';
import { PAGE, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { COLORS } from '@/lib/config/palette';
import { messagePreview, type MessengerContext } from '@/lib/messaging/messagePayload';
import { fetchHistory } from '@/lib/messaging/messengerApi';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import { useNow } from '@/lib/time/useNow';

import { clockTime, dayTitle } from '../kit/timelineMessage';
import { useIsLive } from '../useIsLive';

/**
 * Used just to guess whether more can follow; it is not passed to fetchHistory, so it has to match
 * the length of a page there. 80 hits offer another page, 95 do not. A last page that happens to
 * be full offers one more search, which adds nothing.
 */
const PAGE_SIZE = 40;

/** What was looked for stays while the search is closed. */
export interface FoundMessages {
  /**
   * Follows the field letter by letter, so it can differ from the words that `messages` were found
   * with.
   */
  query: string;
  /** Null before the first search. */
  messages: MessengerMessage[] | null;
}

interface ChatSearchProps {
  owner: string;
  context: MessengerContext;
  found: FoundMessages;
  /**
   * Takes the whole value, so a caller of it must pass on the half that has not changed.
   */
  onFound: (found: FoundMessages) => void;
  /**
   * Carries no error; the words for it are the parent's. The results so far are left alone.
   */
  onFailure: () => void;
  onChoose: (id: string) => void;
  onClose: () => void;
}

export function ChatSearch({
  owner,
  context,
  found,
  onFound,
  onFailure,
  onChoose,
  onClose,
}: ChatSearchProps) {
  const insets = useSafeAreaInsets();
  const pageEnd = usePageEnd();
  const input = useRef<TextInput>(null);
  const isLive = useIsLive(owner);
  // One guard for a new search and for the next page, so the two share a busy state on both
  // buttons.
  const { busy, run } = useOneAtATime();
  const today = useNow('day');
  const { query, messages } = found;

  // `shown` is what the new page is added to. An empty list means a fresh search, and the list on
  // screen means the next page.
  const search = (shown: MessengerMessage[]) =>
    run(async () => {
      try {
        // The sequence number of the last hit marks where to go on: if the list ends at 120, the
        // next page lies before 120. An empty list gives undefined, and so no bound.
        const page = await fetchHistory(owner, context, { query, before: shown.at(-1)?.seq });
        // Old hits first, then the page, which keeps the last element the right mark for the next
        // call. Nothing is reported once the screen is no longer live.
        if (isLive()) onFound({ query, messages: [...shown, ...page] });
      } catch {
        // The same check as above, so a late failure does not reach a parent that has moved on.
        if (isLive()) onFailure();
      }
    });
  // Shared by the search key of the keyboard and the button. The keyboard goes down first, as it
  // would cover the results, and the empty list makes the new hits replace the old ones. Those
  // stay visible until the page arrives.
  const begin = () => {
    Keyboard.dismiss();
    void search([]);
  };

  // The field is focused from `onShow`, when the window is there to receive it. "Nothing found"
  // needs a finished search: null messages or a running request leave the list blank. Taps are let
  // through while the keyboard is up, so a hit can be chosen with the first touch.
  return (
    <OverlayModal
      label="Поиск"
      backdropColor={COLORS.background}
      onShow={() => typeInNewWindow(input)}
      onRequestClose={onClose}
    >
      <View accessibilityViewIsModal style={[sheet.screen, { paddingTop: insets.top + SPACE.s }]}>
        <View style={sheet.head}>
          <View style={sheet.input}>
            <TextField
              ref={input}
              label="Поиск в чате"
              labelHidden
              placeholder="Поиск сообщений"
              autoCorrect={false}
              returnKeyType="search"
              value={query}
              onChangeText={(text) => onFound({ query: text, messages })}
              onSubmitEditing={begin}
            />
          </View>
          <IconButton icon="close" label="Закрыть поиск" onPress={onClose} />
        </View>
        <View style={sheet.button}>
          <Button title="Найти" icon="search" busy={busy} onPress={begin} />
        </View>
        <FlatList
          data={messages ?? []}
          keyExtractor={({ id }) => id}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[sheet.list, pageEnd]}
          renderItem={({ item }) => (
            <Tap onPress={() => onChoose(item.id)} style={sheet.row}>
              <View style={sheet.line}>
                <Text numberOfLines={1} style={[TYPE.strong, sheet.name]}>
                  {item.author.name}
                </Text>
                <Text style={TYPE.caption}>
                  {dayTitle(Date.parse(item.created_at), today)},{' '}
                  {clockTime(Date.parse(item.created_at))}
                </Text>
              </View>
              <Text numberOfLines={2} style={TYPE.body}>
                {messagePreview(item.payload, !!item.deleted_at)}
              </Text>
            </Tap>
          )}
          ListEmptyComponent={
            messages && !busy ? <Text style={sheet.empty}>Ничего не найдено</Text> : null
          }
          ListFooterComponent={
            messages?.length && messages.length % PAGE_SIZE === 0 ? (
              <Button
                title="Ещё результаты"
                kind="secondary"
                busy={busy}
                onPress={() => void search(messages)}
              />
            ) : null
          }
        />
      </View>
    </OverlayModal>
  );
}

/**
 * `input` and `name` take the spare width of their rows, which leaves the close button and the
 * time at full size.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, gap: SPACE.m, backgroundColor: COLORS.background },
  head: { ...PAGE, flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  input: { flex: 1 },
  button: PAGE,
  list: { ...PAGE, gap: SPACE.s },
  row: {
    minHeight: TARGET.least,
    gap: SPACE.xs,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: SPACE.s },
  name: { flex: 1 },
  empty: { ...TYPE.body, textAlign: 'center', color: COLORS.textSecondary },
});
