/*
 * Joins the parts of a conversation: header, banners, timeline, composer or request panel, and the
 * windows above them. useConversation supplies the messages and the meta, useEditor the draft, and
 * useChatSafety whether the account may chat; `canSend` combines the three. Sending goes from the
 * composer through the editor to the conversation, while muting, blocking and answering a request
 * go through `command`, which reloads afterwards. Work that outlasts an await asks `isLive` before
 * it touches the router or the state of this screen.
 */
import { useRouter, type Href } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { Keyboard, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';

import { useLeadOnWhen } from '@/components/header/useLeadOn';
import { ChatSafetyNotice } from '@/components/safety/ChatSafetyNotice';
import { ReportSheet, type ReportTarget } from '@/components/safety/ReportSheet';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import type { ConversationState } from '@/lib/messaging/conversation';
import { listedChat } from '@/lib/messaging/inbox';
import type { ListingReference } from '@/lib/messaging/listingQuestion';
import { createMessageEditor } from '@/lib/messaging/messageEditor';
import { commandConversation, type ConversationCommand } from '@/lib/messaging/messageCommands';
import { type LocationPayload, type MessengerContext } from '@/lib/messaging/messagePayload';
import { errorCode, messagingActionError } from '@/lib/messaging/messagingErrors';
import type { MessengerContextMeta } from '@/lib/messaging/messengerMessage';
import { draftKey } from '@/lib/messaging/outbox';
import { canUseChat, useChatSafety } from '@/lib/safety/useChatSafety';
import { useEditor } from '@/lib/writing/useEditor';

import { ChatComposer } from '../composer/ChatComposer';
import { ChatBanner } from '../kit/ChatBanner';
import { ChatFrame } from '../kit/ChatFrame';
import { ChatHeader } from '../kit/ChatHeader';
import { LocationViewer } from '../LocationViewer';
import { MediaGallery } from '../media/MediaGallery';
import { useIsLive } from '../useIsLive';
import { ChatDetailsSheet } from './ChatDetailsSheet';
import { ChatSearch, type FoundMessages } from './ChatSearch';
import { ConversationTimeline } from './ConversationTimeline';
import { RequestPanel } from './RequestPanel';
import { useConversation } from './useConversation';
import { useTyping } from './useTyping';

interface ChatScreenProps {
  /**
   * The account that reads and writes here. It tells own messages from those of others and goes
   * along with commands.
   */
  owner: string;
  /** The screen belongs to it for good: give another one a `key` of its own. */
  context: MessengerContext;
  /** Someone without a conversation yet. */
  peer?: string;
  /**
   * What the rider is asking about. It is put to use in direct chats only.
   */
  listing?: ListingReference | null;
}

/**
 * The type under which ReportSheet is told about a message, by kind of chat.
 */
const REPORTED = { direct: 'dm_message', event: 'event_message', team: 'club_message' } as const;

/**
 * Subtitles for a group whose member count is not known yet.
 */
const GROUPS = { event: 'Чат мероприятия', team: 'Чат клуба' } as const;

/** Refusals that have to do with the account itself: the notice then says which. */
const SAFETY_CODES = [
  'chat_terms_required',
  'phone_verification_required',
  'chat_unavailable',
  'chat_suspended',
  'account_deletion_pending',
];

/** Any conversation: of two riders, of an event or of a club. */
export function ChatScreen({ owner, context: given, peer, listing = null }: ChatScreenProps) {
  const router = useRouter();
  const isLive = useIsLive(owner);
  // There is no setter on purpose. The pages build a new context object on every render, and this
  // keeps the first one, so the hooks below see a stable identity.
  const [context] = useState(given);
  const { conversation, state } = useConversation(owner, context, peer);
  const { meta } = state;
  // Starts from what the inbox already knows, so the header can have a name before the meta
  // arrives. The later update happens during render, which React allows because the condition
  // turns false once `named` is that same meta object.
  const [named, setNamed] = useState<
    Pick<MessengerContextMeta, 'title' | 'avatar_url'> | undefined
  >(() => listedChat(owner, context));
  // The name stays when the rest of a club chat goes for want of a network.
  if (meta && meta !== named) setNamed(meta);
  const { title = '', avatar_url: picture } = named ?? {};
  const safety = useChatSafety(owner);
  // The id is that of the first message in the list which the owner did not write, or undefined if
  // there is none.
  const typing = useTyping(context, state.messages.find(({ author }) => author.id !== owner)?.id);
  // The key takes in the peer as well as the context, since every unsent first message has the
  // same empty context id and the drafts would otherwise be mixed up.
  const editor = useEditor(`chat ${draftKey(context, peer)}`, () =>
    createMessageEditor(owner, context, peer),
  );
  // Null means that the draft has not been read yet, while an empty string counts as read. The
  // selector returns a boolean, so typing does not redraw the whole screen with every letter.
  const isDraftRead = useStore(editor.store, ({ text }) => text !== null);
  const draftProblem = useStore(editor.store, (draft) => draft.problem);
  // Everything below uses `subject` and not `listing`, so a listing that came along with a group
  // chat is ignored.
  const subject = context.kind === 'direct' ? listing : null;
  // Guards the answers to a chat request: `busy` is handed to the panel while one of them is being
  // carried out.
  const decision = useOneAtATime();
  // One value for three windows, so opening one of them closes the others.
  const [window, setWindow] = useState<'details' | 'search' | 'gallery' | null>(null);
  // The window to open once the details sheet has gone. It is a ref because nothing drawn depends
  // on it, and it must still be there when the exit is over.
  const next = useRef<'search' | 'gallery' | null>(null);
  const [found, setFound] = useState<FoundMessages>({ query: '', messages: null });
  // Doubles as the open state of LocationViewer: a point shows it and null closes it.
  const [point, setPoint] = useState<LocationPayload | null>(null);
  const [reported, setReported] = useState<ReportTarget | null>(null);

  // Judged from the account alone. Whether this particular conversation accepts messages is a
  // separate question, answered by the meta.
  const canChat = canUseChat(safety.state);
  // With meta loaded, its `can_send` has the last word. Without it only a first message to a
  // `peer` may go out, so a known chat stays disabled until its meta is there. An unread draft, a
  // closed chat or a running load blocks sending in either case.
  const canSend =
    isDraftRead && !state.closed && !state.loading && canChat && (meta ? meta.can_send : !!peer);
  // The conversation's own error comes first, and a problem with the draft shows when there is no
  // other.
  const problem = state.error || draftProblem;
  // The id from the meta wins over the one from the route, which is missing when an existing chat
  // is opened.
  const profile = profileOf(context, meta?.peer_id ?? peer);
  // What a rider who has blocked this one will never get can still be deleted.
  const hasTimeline = !state.closed || (!!peer && state.queued.length > 0);

  // Words that were begun before there was a conversation are found by the rider whom they are for.
  useEffect(() => {
    if (meta?.peer_id) editor.read();
  }, [editor, meta?.peer_id]);

  // Runs when a conversation with this rider turns out to exist. Replacing the page, and not
  // pushing, keeps the empty new message page out of the way back. The listing travels along so
  // that the question can still be asked there; spreading a null subject adds nothing.
  useLeadOnWhen(!!state.found, () =>
    router.replace({
      pathname: '/messages/[id]',
      params: {
        id: state.found!,
        ...(subject && { listingId: subject.id, listingTitle: subject.title }),
      },
    }),
  );

  // Passed to the composer. The editor owns the text, so this hands over just the conversation and
  // the listing.
  const send = async () => {
    const item = await editor.send(conversation, subject);
    // Once an item has come back, the listing is taken out of the route so that the next message
    // does not carry it again. Without an item it stays for another try.
    if (item && subject && isLive()) {
      router.setParams({ listingId: undefined, listingTitle: undefined });
    }
  };
  // Storing a target is what opens ReportSheet; closing the sheet puts null back.
  const report = ({ id }: { id: string }) =>
    setReported({ type: REPORTED[context.kind], id, label: 'Сообщение в чате' });
  // Common path for muting, blocking and the answers of the request panel. The window closes and
  // the old error is wiped first, so a banner that appears afterwards belongs to this attempt.
  const command = async (name: ConversationCommand) => {
    setWindow(null);
    conversation.showError('');
    try {
      await commandConversation(owner, context, meta, name);
      // Part of the same `try`, so a throw here is reported like a failed command. The labels for
      // muting and blocking are worded from the meta, which is why it has to be fetched again
      // after a change.
      await conversation.load();
    } catch (error) {
      // The rider may have left while the request ran, and then neither the error nor the refresh
      // concerns this screen.
      if (!isLive()) return;
      conversation.showError(messagingActionError(error));
      // These refusals come from the state of the account, so the safety data is read again for
      // the notice to explain them. Other errors end with the banner.
      if (SAFETY_CODES.includes(errorCode(error))) await safety.refresh();
    }
  };
  // Used by the timeline and by the search.
  const jump = async (id: string) => {
    // If the message could not be reached, the search stays open with its results.
    if (!(await conversation.jump(id)) || !isLive()) return;
    setWindow(null);
    // Clears the query alone. The messages remain, so a reopened search still lists the last
    // results under an empty field.
    setFound((last) => ({ ...last, query: '' }));
  };
  // Closes the window before moving on, so it is not standing open when the rider comes back. A
  // null page merely closes it.
  const leaveFor = (page: Href | null) => {
    setWindow(null);
    if (page) router.push(page);
  };
  // Only notes the name and closes the details. The exit handler of their overlay opens the next
  // window, so one modal has left before another comes up.
  const openAfterDetails = (name: 'search' | 'gallery') => {
    next.current = name;
    setWindow(null);
  };

  // The request panel takes the composer's place when loaded meta has `can_send` off. As long as
  // there is no meta the composer is shown, disabled until `canSend` holds.
  return (
    <ChatFrame>
      <ChatHeader
        title={title || 'Новый диалог'}
        subtitle={subtitleOf(context.kind, state, typing.names)}
        avatar={
          <Avatar
            uri={picture}
            name={context.kind === 'event' ? 'V Q' : title}
            initials={context.kind === 'event' ? 2 : 1}
            accessibilityLabel=""
            size={40}
          />
        }
        onPress={profile ? () => router.push(profile) : undefined}
        actions={
          <IconButton
            icon="more"
            label="Сведения о чате"
            onPress={() => {
              // The text field may still have the focus, and the keyboard would take room from the
              // sheet.
              Keyboard.dismiss();
              setWindow('details');
            }}
          />
        }
      />
      {state.held ? (
        <ChatBanner text="Новые сообщения · Показать" onPress={conversation.showHeld} />
      ) : null}
      {problem ? (
        <ChatBanner
          urgent
          text={`${problem} · Обновить`}
          onPress={() => {
            // The banner stands for two possible problems. The conversation is reloaded either
            // way, and the draft is retried only if it has a problem too, even when the text shown
            // is the other one.
            void conversation.load();
            if (draftProblem) editor.retry();
          }}
        />
      ) : null}
      {peer && !meta ? (
        <Text style={sheet.note}>Первое сообщение — запрос. Медиа доступны после принятия.</Text>
      ) : null}
      {hasTimeline ? (
        <ConversationTimeline
          owner={owner}
          kind={context.kind}
          conversation={conversation}
          state={state}
          canSend={canSend}
          onReply={editor.answer}
          onEdit={editor.beginEdit}
          onReport={report}
          onJump={jump}
          onOpenPoint={setPoint}
        />
      ) : (
        <View style={sheet.closed} />
      )}
      {/* Without a network nobody knows who may read: what is being recorded or picked goes on. */}
      {state.closed && !state.offline ? null : (
        <View aria-hidden={state.closed} style={state.closed && sheet.hidden}>
          {meta && !meta.can_send ? (
            <RequestPanel
              owner={owner}
              meta={meta}
              canChat={canChat && !safety.loading && !safety.error}
              busy={decision.busy}
              onDecide={(name) => void decision.run(() => command(name))}
            />
          ) : (
            <ChatComposer
              owner={owner}
              editor={editor}
              peer={peer}
              subject={subject}
              disabled={!canSend}
              onType={typing.tell}
              onSend={send}
            />
          )}
        </View>
      )}
      <ChatSafetyNotice {...safety} onRefresh={() => void safety.refresh()} />

      <OverlayPresence
        onExited={() => {
          // Runs after each exit of the details sheet. After a plain close `next` is null and
          // nothing more opens.
          if (next.current && isLive()) setWindow(next.current);
          // Must be reset here, or the next plain close of the details would open the old choice
          // again.
          next.current = null;
        }}
      >
        {window === 'details' ? (
          <ChatDetailsSheet
            title={title || 'Чат'}
            meta={meta}
            owner={owner}
            kind={context.kind}
            hasContext={!!context.id}
            onClose={() => setWindow(null)}
            onProfile={profile ? () => leaveFor(profile) : null}
            onSearch={() => openAfterDetails('search')}
            onMedia={() => openAfterDetails('gallery')}
            onMute={() => void command(meta?.muted ? 'unmute' : 'mute')}
            onBlock={() => void command(meta?.blocked_by_me ? 'unblock' : 'block')}
            onRules={() => leaveFor('/messages/rules')}
            onMember={(id) => leaveFor({ pathname: '/rider/[id]', params: { id } })}
          />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {window === 'search' ? (
          <ChatSearch
            owner={owner}
            context={context}
            found={found}
            onFound={setFound}
            onFailure={() => conversation.showError('Поиск недоступен')}
            onChoose={(id) => void jump(id)}
            onClose={() => setWindow(null)}
          />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {window === 'gallery' ? (
          <MediaGallery context={context} onClose={() => setWindow(null)} />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {point ? <LocationViewer point={point} onClose={() => setPoint(null)} /> : null}
      </OverlayPresence>
      <ReportSheet owner={owner} target={reported} onClose={() => setReported(null)} />
    </ChatFrame>
  );
}

/**
 * Gives the page behind the title. Null is possible only for a direct chat without a known peer;
 * the header then cannot be pressed and the details have no profile row.
 */
function profileOf({ kind, id }: MessengerContext, peer: string | undefined): Href | null {
  if (kind === 'team') return { pathname: '/club/[id]', params: { id } };
  if (kind === 'event') return { pathname: '/event/[id]', params: { id } };
  return peer ? { pathname: '/rider/[id]', params: { id: peer } } : null;
}

/**
 * Picks a single line for the header, and the order of the checks is the order of importance. With
 * no network and a rider still noted as typing, the line about the lost connection wins.
 */
function subtitleOf(
  kind: MessengerContext['kind'],
  { closed, offline, meta }: ConversationState,
  typing: string[],
): string {
  // Comes before the check for a network, so a chat that is both closed and offline reads as
  // closed.
  if (closed) return 'Доступ закрыт';
  if (offline) return 'Нет связи · сохранённая история';
  if (typing.length > 0) return `${typing.join(', ')} печатает…`;
  // Groups are settled here: 12 members give "12 участников", and without meta the general name of
  // the chat stands in. What follows is for direct chats alone.
  if (kind !== 'direct') return meta ? `${meta.members.length} участников` : GROUPS[kind];
  return meta?.status === 'pending' ? 'Запрос на переписку' : 'Личная переписка';
}

/**
 * `closed` is an empty view that takes up the height of the timeline, so whatever is below it
 * stays at the bottom.
 */
const sheet = StyleSheet.create({
  closed: { flex: 1 },
  // With "display" a window that the composer has opened would lose its size as well.
  hidden: { height: 0, overflow: 'hidden' },
  note: {
    ...TYPE.caption,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    textAlign: 'center',
  },
});
