import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { IconButton } from '@/components/ui/IconButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { TABULAR, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { errorMessage } from '@/lib/backend/errorMessage';
import { ownWords } from '@/lib/backend/failureText';
import {
  questionLimit,
  readListingQuestion,
  type ListingReference,
} from '@/lib/messaging/listingQuestion';
import { removeLocalMedia } from '@/lib/messaging/localMedia';
import {
  characterCount,
  messagePreview,
  type MessagePayload,
  type MessengerContext,
} from '@/lib/messaging/messagePayload';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import type { MediaFile } from '@/lib/messaging/outbox';
import { pickAttachments } from '@/lib/messaging/pickAttachments';
import { showAlert } from '@/lib/platform/alerts';
import { wallTime } from '@/lib/platform/clock';
import { openAppSettings } from '@/lib/platform/links';
import { requestCameraPermission, type MediaSource } from '@/lib/platform/media';

import { ChatComposerFrame } from '../kit/ChatComposerFrame';
import { ChatInputRow } from '../kit/ChatInputRow';
import { useIsLive } from '../useIsLive';
import { AttachedFiles } from './AttachedFiles';
import { AttachmentSheet, type AttachmentSource } from './AttachmentSheet';
import { ComposerBox } from './ComposerBox';
import { ListingSnippet } from './ListingSnippet';
import { LocationPicker } from './LocationPicker';
import { RecordingRow } from './RecordingRow';
import { useAttachmentDraft, type ComposerAttachmentDraft } from './useAttachmentDraft';
import { useVoiceNote } from './useVoiceNote';

interface ChatComposerProps {
  owner: string;
  context: MessengerContext;
  /** Someone without a conversation yet, who gets a few words first. */
  peer?: string;
  /** The text is a question about it. */
  listing?: ListingReference | null;
  text: string;
  onText: (text: string) => void;
  disabled: boolean;
  reply: MessengerMessage | null;
  onClearReply: () => void;
  editing: MessengerMessage | null;
  onCancelEdit: () => void;
  /** Fails with words for the rider, who keeps what has been written. */
  onSend: (payload: MessagePayload, files: MediaFile[]) => Promise<void>;
}

/** So many characters before the end the rider learns of the limit. */
const COUNTS_FROM = 200;

/** Text, photos, videos, a voice message or a place: all that a message can be made of. */
export function ChatComposer({
  owner,
  context,
  peer,
  listing = null,
  text,
  onText,
  disabled,
  reply,
  onClearReply,
  editing,
  onCancelEdit,
  onSend,
}: ChatComposerProps) {
  const isLive = useIsLive(owner);
  const draft = useAttachmentDraft(owner, context, peer);
  const { files, point } = draft;
  const work = useOneAtATime();
  const voice = useVoiceNote(owner, (file) => draft.replace({ files: [file] }));
  const [isChoosing, setIsChoosing] = useState(false);
  const [isPickingPlace, setIsPickingPlace] = useState(false);
  const [isPreparing, setIsPreparing] = useState(false);
  const source = useRef<AttachmentSource | null>(null);

  const isBusy = work.busy || voice.isBusy;
  const isClosed = disabled || isBusy || !draft.loaded;
  const canAttach = !peer && !editing;
  const hasAttachments = !editing && (files.length > 0 || !!point);
  const isEmpty = !text.trim() && !hasAttachments;
  const count = characterCount(text);
  const limit = questionLimit(listing);

  const pick = (from: MediaSource) =>
    work.run(async () => {
      try {
        if (from === 'camera' && !(await requestCameraPermission())) {
          if (isLive()) explainCamera();
          return;
        }
        if (from === 'camera') await draft.expectPhoto(wallTime());
        const picked = isLive()
          ? await pickAttachments(owner, from, () => setIsPreparing(true))
          : [];
        if (!isLive()) await removeLocalMedia(owner, picked);
        else if (picked.length > 0) await draft.replace({ files: picked });
      } catch (error) {
        if (isLive()) showAlert('Не удалось прикрепить медиа', pickFailure(error));
      }
      if (from !== 'library') await draft.expectPhoto();
      setIsPreparing(false);
    });
  const pickUp = useEffectEvent((takenSince: number) => void pick({ takenSince }));
  useEffect(() => {
    if (draft.takenSince) pickUp(draft.takenSince);
  }, [draft.takenSince]);

  /** After the sheet has gone: the system's own windows must not open over it. */
  const openChosen = () => {
    const chosen = source.current;
    source.current = null;
    if (!chosen || disabled || !isLive()) return;
    if (chosen === 'location') setIsPickingPlace(true);
    else void pick(chosen);
  };
  const send = () =>
    work.run(async () => {
      try {
        await onSend(payloadOf(text, { files, point }, editing, reply), editing ? [] : files);
        if (!editing && isLive()) draft.handOver();
      } catch (error) {
        if (isLive()) {
          showAlert('Сообщение не отправлено', ownWords(error, 'Проверьте сеть и повторите.'));
        }
      }
    });

  const quoted = editing ?? reply;
  return (
    <ChatComposerFrame>
      {listing ? <ListingSnippet listing={listing} /> : null}
      {quoted ? (
        <ComposerBox
          title={editing ? 'Изменение сообщения' : `Ответ ${quoted.author.name}`}
          text={quotedText(quoted)}
          closeLabel="Отменить цитату или изменение"
          onClose={editing ? onCancelEdit : onClearReply}
        />
      ) : null}
      {point && !editing ? (
        <ComposerBox
          title={point.label || 'Метка на карте'}
          text={`${point.latitude.toFixed(5)}, ${point.longitude.toFixed(5)}`}
          closeLabel="Убрать метку"
          onClose={() => void draft.replace({})}
        />
      ) : null}
      {files.length > 0 && !editing ? (
        <ComposerBox closeLabel="Удалить вложения" onClose={() => void draft.replace({})}>
          <AttachedFiles files={files} />
        </ComposerBox>
      ) : null}
      {isPreparing ? <Text style={TYPE.caption}>Подготовка вложений…</Text> : null}
      {voice.isRecording ? (
        <RecordingRow
          seconds={voice.seconds}
          onCancel={() => void voice.finish({ discard: true })}
          onStop={() => void voice.finish()}
        />
      ) : (
        <ChatInputRow
          text={text}
          onText={onText}
          disabled={disabled || !draft.loaded}
          onAttach={canAttach ? () => !isBusy && setIsChoosing(true) : undefined}
          onSend={() => void send()}
          sendLabel={editing ? 'Сохранить изменение' : undefined}
          sendDisabled={isBusy || isEmpty || (!!listing && !text.trim()) || count > limit}
          action={
            isEmpty && canAttach ? (
              <IconButton
                icon="microphone"
                label="Записать голосовое"
                disabled={isClosed}
                onPress={() => void voice.start()}
              />
            ) : undefined
          }
        />
      )}
      {count >= limit - COUNTS_FROM ? (
        <Text style={sheet.count}>
          {count}/{limit}
        </Text>
      ) : null}
      <OverlayPresence onExited={openChosen}>
        {isChoosing ? (
          <AttachmentSheet
            onChoose={(chosen) => {
              source.current = chosen;
              setIsChoosing(false);
            }}
            onClose={() => setIsChoosing(false)}
          />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {isPickingPlace ? (
          <LocationPicker
            onSelect={(chosen) => {
              setIsPickingPlace(false);
              void draft.replace({ point: chosen });
            }}
            onClose={() => setIsPickingPlace(false)}
          />
        ) : null}
      </OverlayPresence>
    </ChatComposerFrame>
  );
}

function payloadOf(
  text: string,
  { files, point }: ComposerAttachmentDraft,
  editing: MessengerMessage | null,
  reply: MessengerMessage | null,
): MessagePayload {
  const kind = point ? 'location' : files[0]?.kind === 'audio' ? 'voice' : 'media';
  return {
    v: 2,
    kind: editing ? editing.payload.kind : point || files.length > 0 ? kind : 'text',
    text: text.trim(),
    ...(point && { location: point }),
    ...(files.length > 0 && { attachmentIds: files.map(({ id }) => id) }),
    ...(reply && { replyToId: reply.id }),
  };
}

function quotedText({ payload, context }: MessengerMessage): string {
  const text = messagePreview(payload);
  const question = context.kind === 'direct' ? readListingQuestion(text) : null;
  return question?.text ?? text;
}

function pickFailure(error: unknown): string {
  return errorMessage(error) === 'media_too_large'
    ? 'Файл превышает допустимый размер.'
    : ownWords(error, 'Попробуйте другой файл.');
}

function explainCamera(): void {
  showAlert(
    'Нужен доступ к камере',
    'Разрешите камеру в настройках приложения. Можно продолжить переписку или выбрать фото и видео из галереи.',
    [
      { text: 'Отмена', style: 'cancel' },
      {
        text: 'Открыть настройки',
        onPress: () => {
          openAppSettings().catch(() => showAlert('Не удалось открыть настройки'));
        },
      },
    ],
  );
}

const sheet = StyleSheet.create({ count: { ...TYPE.caption, ...TABULAR, textAlign: 'right' } });
