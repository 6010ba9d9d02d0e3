/*
 * Runs the rider's chat with the support team. A conversation holds the history and the messages
 * waiting to be sent, and a composer holds the draft; both are made for one account, and their
 * stores drive the view. Sending passes the conversation to the composer, the timeline merges
 * stored and queued messages, and its scrolling and seen messages are reported back to the
 * conversation. The account's key remounts the chat, so neither object outlives a change of
 * account.
 */
import type { ImageSource } from 'expo-image';
import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';

import { ChatBanner } from '@/components/messaging/kit/ChatBanner';
import { ChatComposerFrame } from '@/components/messaging/kit/ChatComposerFrame';
import { ChatFrame } from '@/components/messaging/kit/ChatFrame';
import { ChatHeader } from '@/components/messaging/kit/ChatHeader';
import { ChatInputRow } from '@/components/messaging/kit/ChatInputRow';
import { ChatTimeline, type TimelineHandle } from '@/components/messaging/kit/ChatTimeline';
import { AccountGate } from '@/components/ui/AccountGate';
import { IconButton } from '@/components/ui/IconButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { createSupportComposer, maySendToSupport } from '@/lib/support/supportComposer';
import { createSupportConversation } from '@/lib/support/supportConversation';
import { useSupportState } from '@/lib/support/supportState';
import { useEditor } from '@/lib/writing/useEditor';

import { SupportAvatar } from './SupportAvatar';
import { FullPhoto, ProtectedPhoto, StagedPhoto } from './SupportPhotos';
import { supportTimeline, type SupportTimelineMessage } from './supportTimeline';

/**
 * Distance from the newest message below which the rider counts as being at the end: 79 does, 80
 * doesn't.
 */
const AT_END = 80;

export function SupportScreen() {
  return (
    <AccountGate title="Поддержка VELQ" headerShown={false}>
      {(accountId) => <SupportChat key={accountId} owner={accountId} />}
    </AccountGate>
  );
}

/** The rider and the team. What is written here waits for the network by itself. */
function SupportChat({ owner }: { owner: string }) {
  // The initializer runs at mount only, so renders share one conversation. A later change of owner
  // wouldn't replace it, which is why the screen keys this component by account.
  const [conversation] = useState(() => createSupportConversation(owner));
  const composer = useEditor('support', () => createSupportComposer(owner));
  const state = useStore(conversation.store);
  const { held, nextCursor, loading, isSaved } = state;
  // Selects the problem alone, so typing, which changes the same store, doesn't render the whole
  // timeline again.
  const problem = useStore(composer.store, (writing) => writing.problem);
  // One banner serves both sources, and the conversation's error goes first when there are two.
  const error = state.error || problem;
  const timeline = useRef<TimelineHandle>(null);
  // Holds the source that the tapped photo has already obtained, so the viewer needn't ask for it
  // again.
  const [openPhoto, setOpenPhoto] = useState<ImageSource | null>(null);
  // What start returns becomes the effect's clean-up, run when the chat unmounts.
  useEffect(() => conversation.start(), [conversation]);
  // The callback must stay the same between renders: useFocusEffect runs its effect again for a
  // new one, even while the screen keeps its focus.
  useFocusEffect(useCallback(() => conversation.focus(), [conversation]));

  // Gives the part of a message beyond its text. A stored attachment wins over the queued file, so
  // a photo known to the server is loaded from there and isn't drawn twice.
  const renderContent = ({ stored, queued }: SupportTimelineMessage) => {
    if (stored?.attachmentId) {
      return <ProtectedPhoto owner={owner} id={stored.attachmentId} onOpen={setOpenPhoto} />;
    }
    // Plain text that hasn't failed needs nothing extra.
    if (!queued?.file && !queued?.failed) return null;
    return (
      <>
        {queued.file ? <StagedPhoto uri={queued.file.uri} /> : null}
        {queued.failed ? (
          <Tap onPress={() => void conversation.retry(queued)} style={sheet.failure}>
            <Text style={sheet.failureText}>{queued.error || 'Отправляется…'} · Повторить</Text>
          </Tap>
        ) : null}
      </>
    );
  };

  // A null cursor means that there is nothing earlier to load. Only failed messages get actions,
  // the others an empty list. Of the messages seen, those still queued are dropped before setSeen,
  // as they have no stored record yet.
  return (
    <ChatFrame>
      <ChatHeader
        title="Поддержка VELQ"
        subtitle={isSaved ? 'Нет связи · сохранённая история' : 'Команда VELQ'}
        avatar={<SupportAvatar size={40} />}
      />
      {error ? (
        <ChatBanner
          urgent
          text={`${error} · Обновить`}
          onPress={() => {
            // The conversation is reloaded whichever error is shown, while the composer retries
            // only if it has a problem of its own. With both failing, one press takes care of
            // both.
            conversation.reload();
            if (problem) composer.retry();
          }}
        />
      ) : null}
      {held ? (
        <ChatBanner
          text="Новые сообщения · Показать"
          onPress={() => {
            // Held messages are let into the timeline first, then it scrolls to the newest.
            conversation.showHeld();
            timeline.current?.scrollToNewest(true);
          }}
        />
      ) : null}
      <ChatTimeline
        ref={timeline}
        messages={supportTimeline(owner, state)}
        ownId={owner}
        empty={loading === 'initial' ? <ActivityIndicator color={COLORS.accent} /> : <Welcome />}
        earlier={{
          available: nextCursor !== null,
          loading: loading === 'earlier',
          onLoad: conversation.loadEarlier,
        }}
        renderContent={renderContent}
        actions={({ queued }) =>
          queued?.failed
            ? [
                {
                  label: 'Повторить',
                  icon: 'refresh',
                  // Does the same as a tap on the failure text inside the message.
                  onPress: () => void conversation.retry(queued),
                },
                {
                  label: 'Удалить',
                  icon: 'delete',
                  destructive: true,
                  // Offered for failed messages only, so one that is still on its way can't be
                  // deleted from this menu.
                  onPress: () => void conversation.discard(queued),
                },
              ]
            : []
        }
        onDistance={(points) => conversation.setAtEnd(points < AT_END)}
        onSeen={(messages) =>
          conversation.setSeen(messages.flatMap(({ stored }) => (stored ? [stored] : [])))
        }
      />
      <Composer owner={owner} composer={composer} onSend={() => void composer.send(conversation)} />
      <OverlayPresence>
        {openPhoto ? <FullPhoto source={openPhoto} onClose={() => setOpenPhoto(null)} /> : null}
      </OverlayPresence>
    </ChatFrame>
  );
}

interface ComposerProps {
  owner: string;
  /**
   * Taken from the factory, so the type follows whatever the composer offers.
   */
  composer: ReturnType<typeof createSupportComposer>;
  onSend: () => void;
}

/**
 * Subscribes to the draft by itself, so each keystroke renders this part and not the timeline
 * above it.
 */
function Composer({ owner, composer, onSend }: ComposerProps) {
  const { text, photo, busy } = useStore(composer.store);
  // Comes from the shared support state and not from the draft. Without permission the input is
  // disabled and a line tells why, but a photo already attached can still be removed.
  const maySend = useSupportState((state) => maySendToSupport(owner, state));
  // Anything but null in busy locks the input and the removal of the photo. A photo may go without
  // text, but spaces alone don't count: '  ' trims to nothing and leaves sending disabled.
  return (
    <ChatComposerFrame>
      {maySend ? null : <Text style={TYPE.caption}>Отправка в этот чат ограничена.</Text>}
      {photo ? (
        <View style={sheet.attached}>
          <StagedPhoto small uri={photo.uri} />
          <IconButton
            icon="close"
            label="Убрать фото"
            disabled={busy !== null}
            onPress={() => void composer.removePhoto()}
          />
        </View>
      ) : null}
      <ChatInputRow
        label="Сообщение поддержке"
        text={text}
        onText={composer.setText}
        disabled={busy !== null || !maySend}
        onAttach={() => void composer.pickPhoto()}
        onSend={onSend}
        sendDisabled={!text.trim() && !photo}
      />
    </ChatComposerFrame>
  );
}

/**
 * Stands in the empty timeline once the initial load is over; until then a spinner takes its
 * place.
 */
function Welcome() {
  return (
    <View style={sheet.welcome}>
      <SupportAvatar size={64} />
      <Text accessibilityRole="header" style={TYPE.section}>
        Мы на связи
      </Text>
      <Text style={sheet.welcomeText}>
        Напишите о проблеме, поделитесь замечанием или идеей. Команда VELQ ответит здесь.
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  failure: { minHeight: TARGET.least, justifyContent: 'center' },
  failureText: { ...TYPE.body, color: COLORS.danger },
  attached: { flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  welcome: { maxWidth: 340, alignItems: 'center', gap: SPACE.m, padding: SPACE.xl },
  welcomeText: { ...TYPE.body, color: COLORS.textSecondary, textAlign: 'center' },
});
