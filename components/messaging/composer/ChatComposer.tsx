/*
 * Joins everything a new or changed message is made of and keeps its lasting state in the message
 * editor's store, so this component holds only what concerns its windows. Picked files, finished
 * recordings and chosen points all go into the editor, and the boxes above the input draw them
 * from there. Sending is left to `onSend`. Since much of this waits on the system, `isLive` is
 * asked again after each wait before an alert or a window is shown.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { useStore } from 'zustand';

import { IconButton } from '@/components/ui/IconButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { TABULAR, TYPE } from '@/components/ui/tokens';
import { errorMessage } from '@/lib/backend/errorMessage';
import { ownWords } from '@/lib/backend/failureText';
import {
  questionLimit,
  readListingQuestion,
  type ListingReference,
} from '@/lib/messaging/listingQuestion';
import { removeLocalMedia } from '@/lib/messaging/localMedia';
import type { MessageEditor } from '@/lib/messaging/messageEditor';
import { characterCount, messagePreview } from '@/lib/messaging/messagePayload';
import { messagingSendError } from '@/lib/messaging/messagingErrors';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import type { MediaFile } from '@/lib/messaging/outbox';
import { pickAttachments } from '@/lib/messaging/pickAttachments';
import { showAlert } from '@/lib/platform/alerts';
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
import { useVoiceNote } from './useVoiceNote';

interface ChatComposerProps {
  owner: string;
  editor: MessageEditor;
  /** Someone without a conversation yet, who gets a few words first. */
  peer?: string;
  /** A new message is a question about it. */
  subject?: ListingReference | null;
  disabled: boolean;
  /** The rider writes a new message. */
  onType?: (text: string) => void;
  /** When it fails, the rider keeps what has been written. */
  onSend: () => Promise<void>;
}

/** So many characters before the end the rider learns of the limit. */
const COUNTS_FROM = 200;

/** Text, photos, videos, a voice message or a place: all that a message can be made of. */
export function ChatComposer({
  owner,
  editor,
  peer,
  subject = null,
  disabled,
  onType,
  onSend,
}: ChatComposerProps) {
  const isLive = useIsLive(owner);
  const { text: draft, attached, reply, edit, busy, takenSince } = useStore(editor.store);
  // While a message is being changed, its text and listing stand in for those of the new message,
  // whose draft waits untouched in the store.
  const { text, listing } = edit ?? { text: draft ?? '', listing: subject };
  const { files, point } = attached ?? { files: [], point: null };
  // A recording is attached like any other file, so the rider can listen to it and sends it with
  // the usual button.
  const voice = useVoiceNote(owner, (file) => editor.attach({ files: [file] }));
  const [isChoosing, setIsChoosing] = useState(false);
  const [isPickingPlace, setIsPickingPlace] = useState(false);
  const [isPreparing, setIsPreparing] = useState(false);
  // A ref, because the choice is read once the sheet has gone and needs no render of its own.
  const source = useRef<AttachmentSource | null>(null);

  const isBusy = !!busy || voice.isBusy;
  // Null means not read yet, unlike an empty draft. The input stays locked until then, or the
  // stored text could arrive over fresh typing.
  const isUnread = draft === null || !attached;
  // A first message to a `peer` and a changed message carry text only, so both the attach button
  // and the microphone go.
  const canAttach = !peer && !edit;
  const hasAttachments = !edit && (files.length > 0 || !!point);
  // Files or a point can go without words, but a message about a listing can't: the send button
  // also asks for text there. A changed message counts as empty once its text is blank, since
  // attachments are left out for it.
  const isEmpty = !text.trim() && !hasAttachments;
  const count = characterCount(text);
  // The limit depends on the listing. If it were 1000, the counter would show from 800 characters
  // on, 1000 could still be sent and 1001 could not.
  const limit = questionLimit(listing);

  const pick = (from: MediaSource) =>
    editor.pickFiles(from, async () => {
      // Stays empty when permission is refused or picking fails, so the editor still gets an
      // answer and not an error.
      let picked: MediaFile[] = [];
      try {
        // Only a fresh camera shot asks for permission. The library and the `takenSince` form,
        // which collects an earlier shot, pass straight on.
        if (from === 'camera' && !(await requestCameraPermission())) {
          if (isLive()) explainCamera();
        } else if (isLive()) {
          // The callback turns on the notice about preparation, which is cleared below on success
          // and failure alike.
          picked = await pickAttachments(owner, from, () => setIsPreparing(true));
        }
      } catch (error) {
        if (isLive()) showAlert('Не удалось прикрепить медиа', pickFailure(error));
      }
      setIsPreparing(false);
      // Files may be ready only after the rider has left. Nobody will show or send them then, so
      // the local copies are deleted and the editor gets an empty list.
      if (isLive()) return picked;
      await removeLocalMedia(owner, picked);
      return [];
    });
  // An effect event sees the current props and state, so the effect below can depend on
  // `takenSince` alone and doesn't pick again at every render.
  const pickUp = useEffectEvent((since: number) => void pick({ takenSince: since }));
  useEffect(() => {
    // A set time means that the camera was opened and its answer never arrived, so the shot is
    // asked for now.
    if (takenSince) pickUp(takenSince);
  }, [takenSince]);

  /** After the sheet has gone: the system's own windows must not open over it. */
  const openChosen = () => {
    const chosen = source.current;
    // Cleared at once, or closing the sheet later without a choice would open the previous source
    // again.
    source.current = null;
    // The chat may have been disabled or left while the sheet was sliding away.
    if (!chosen || disabled || !isLive()) return;
    // The point picker belongs to this component, while the library and the camera are the
    // system's windows.
    if (chosen === 'location') setIsPickingPlace(true);
    else void pick(chosen);
  };
  const send = async () => {
    try {
      await onSend();
    } catch (error) {
      // Nothing is cleared here on failure. The error ends in an alert, so the `void send()` of
      // the button leaves no unhandled rejection.
      if (isLive()) showAlert('Сообщение не отправлено', messagingSendError(error));
    }
  };

  // A change takes precedence over a reply, and the close button of the box cancels whichever of
  // the two is shown.
  const quoted = edit?.message ?? reply;
  return (
    <ChatComposerFrame>
      {listing ? <ListingSnippet listing={listing} /> : null}
      {quoted ? (
        <ComposerBox
          title={edit ? 'Изменение сообщения' : `Ответ ${quoted.author.name}`}
          text={quotedText(quoted)}
          closeLabel="Отменить цитату или изменение"
          onClose={() => (edit ? editor.cancelEdit() : editor.answer(null))}
        />
      ) : null}
      {point && !edit ? (
        <ComposerBox
          title={point.label || 'Метка на карте'}
          text={`${point.latitude.toFixed(5)}, ${point.longitude.toFixed(5)}`}
          closeLabel="Убрать метку"
          onClose={() => void editor.attach({})}
        />
      ) : null}
      {files.length > 0 && !edit ? (
        <ComposerBox closeLabel="Удалить вложения" onClose={() => void editor.attach({})}>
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
          onText={(next) => {
            editor.write(next);
            // Correcting an old message doesn't count as writing a new one, so the caller hears
            // nothing of it.
            if (!edit) onType?.(next);
          }}
          // A new message is on its way at once, and the keyboard stays. A changed one needs the network.
          disabled={disabled || isUnread || (!!busy && !!edit)}
          onAttach={canAttach ? () => !isBusy && setIsChoosing(true) : undefined}
          onSend={() => void send()}
          sendLabel={edit ? 'Сохранить изменение' : undefined}
          sendDisabled={
            busy === 'picking' ||
            voice.isBusy ||
            isEmpty ||
            (!!listing && !text.trim()) ||
            count > limit
          }
          action={
            isEmpty && canAttach ? (
              <IconButton
                icon="microphone"
                label="Записать голосовое"
                disabled={disabled || isUnread || isBusy}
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
              // Must be set before the sheet closes, because `openChosen` reads it when the sheet
              // has left.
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
              // Closes the picker without waiting for the point to be stored.
              setIsPickingPlace(false);
              void editor.attach({ point: chosen });
            }}
            onClose={() => setIsPickingPlace(false)}
          />
        ) : null}
      </OverlayPresence>
    </ChatComposerFrame>
  );
}

/**
 * In a direct chat a text may carry a listing question. Only the question's own words are quoted
 * then; when nothing can be read from it, the plain preview is used.
 */
function quotedText({ payload, context }: MessengerMessage): string {
  const text = messagePreview(payload);
  const question = context.kind === 'direct' ? readListingQuestion(text) : null;
  return question?.text ?? text;
}

/**
 * Excess size gets its own explanation, and other errors fall back on the advice to try another
 * file.
 */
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
          // Opening the settings can fail too, and the rider is told so instead of seeing a button
          // that does nothing.
          openAppSettings().catch(() => showAlert('Не удалось открыть настройки'));
        },
      },
    ],
  );
}

const sheet = StyleSheet.create({ count: { ...TYPE.caption, ...TABULAR, textAlign: 'right' } });
