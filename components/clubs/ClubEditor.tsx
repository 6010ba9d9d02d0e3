/*
 * Shows the form for a new or an existing club and drives it from one editor store, which the
 * picture, the fields, the footer and the leave guard all read. Edits go into the store through
 * change, pickPhoto and dropPhoto, and save moves its step between editing, retry, conflict and
 * done. The step decides what is locked, what the footer offers and whether leaving needs a
 * question. Reaching done takes the rider on to the club.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';

import { backOr } from '@/components/header/safeBack';
import { useLeadOnWhen } from '@/components/header/useLeadOn';
import { styles } from '@/components/ui/accountStyles';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardDoneBar, KeyboardForm } from '@/components/ui/keyboard';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { useLeaveQuestion } from '@/components/ui/useLeaveQuestion';
import { createClubEditor, isClubChanged, type ClubEditorStore } from '@/lib/clubs/clubEditor';
import { COLORS } from '@/lib/config/palette';
import { encodeBase64 } from '@/lib/photos/photoEncoding';
import { showAlert } from '@/lib/platform/alerts';
import { randomUuid } from '@/lib/platform/crypto';
import { useRetryOnline } from '@/lib/platform/networkReturn';
import { useEditor, useWritten } from '@/lib/writing/useEditor';

import { ClubAvatar } from './ClubAvatar';
import { ClubButton } from './ClubButton';
import { ClubForm } from './ClubForm';
import { ClubStatus } from './ClubStatus';

/** Founds a club, or edits the one with this id. */
export function ClubEditor({ owner, id }: { owner: string; id?: string }) {
  const router = useRouter();
  // Hooks can't be called conditionally, so this id is asked for in edits too, but it goes into
  // the editor's key only when no id was given.
  const [newId] = useWritten('new club', randomUuid);
  // The key tells drafts apart: an edit is kept under the club's own id, a new club under newId.
  const editor = useEditor(`club ${id ?? newId}`, () => createClubEditor(owner, id));
  const state = useStore(editor.store);
  const { clubId, form, loading, loadError, busy, step } = state;
  useRetryOnline(!!loadError, () => void editor.load());
  useLeaveGuard(editor);
  // A new club's page replaces the editor, so going back doesn't return to the finished form. An
  // edit goes through backOr, with the club's page as its target.
  useLeadOnWhen(step === 'done', () => {
    const page = { pathname: '/club/[id]', params: { id: clubId } } as const;
    if (id) backOr(page);
    else router.replace(page);
  });

  // Fields and photo are locked in retry and conflict as well as while busy, so what a retry sends
  // can't drift from what the rider last tried to save.
  const isLocked = busy || step !== 'editing';
  // The form stays hidden until loading succeeds, so nobody types into fields that the loaded club
  // would replace.
  if (loading || loadError) {
    return (
      <View style={[styles.screen, sheet.status]}>
        <ClubStatus loading={loading} error={loadError} retry={() => void editor.load()} />
      </View>
    );
  }
  return (
    <View style={styles.screen}>
      <KeyboardForm style={sheet.form} contentContainerStyle={[styles.content, sheet.content]}>
        <Picture editor={editor} disabled={isLocked} />
        <ClubForm value={form} onChange={editor.change} disabled={isLocked} />
      </KeyboardForm>
      <Footer editor={editor} isNew={!id} />
      <KeyboardDoneBar />
    </View>
  );
}

/**
 * A picked photo is previewed from memory as a base64 data URI, before it has any path on the
 * server. The button that drops it disappears while the editor is locked.
 */
function Picture({ editor, disabled }: { editor: ClubEditorStore; disabled: boolean }) {
  const { club, form, photo } = useStore(editor.store);
  return (
    <View style={sheet.picture}>
      <Tap
        accessibilityLabel="Выбрать аватар клуба"
        disabled={disabled}
        onPress={() => void editor.pickPhoto()}
        style={({ pressed }) => [sheet.pick, pressed && { opacity: OPACITY.pressed }]}
      >
        <ClubAvatar
          size={104}
          path={club?.avatar_path}
          name={form.name}
          uri={photo ? `data:image/jpeg;base64,${encodeBase64(photo)}` : undefined}
        />
        <Text style={sheet.link}>
          {photo || club?.avatar_path ? 'Изменить фото' : 'Добавить фото клуба'}
        </Text>
      </Tap>
      {photo && !disabled ? (
        <ClubButton onPress={editor.dropPhoto}>Отменить выбор фото</ClubButton>
      ) : null}
    </View>
  );
}

/**
 * Saving an existing club needs a change first. A new club's button isn't held back that way, and
 * neither is a retry, which may have only the photo left to send. In a conflict the save button
 * gives way to reloading.
 */
function Footer({ editor, isNew }: { editor: ClubEditorStore; isNew: boolean }) {
  const insets = useSafeAreaInsets();
  const state = useStore(editor.store);
  const { busy, error, step, created } = state;
  const isRetry = step === 'retry';
  // Busy is checked first, so a repeated save reads as saving and not as a retry.
  const title = busy
    ? 'Сохраняем…'
    : isRetry
      ? 'Повторить сохранение'
      : isNew
        ? 'Создать клуб'
        : 'Сохранить изменения';
  // Loading replaces the draft, so the rider has to confirm it first.
  const reload = () =>
    showAlert(
      'Загрузить актуальные данные?',
      'Ваш черновик будет заменён текущей информацией клуба.',
      [
        { text: 'Отмена', style: 'cancel' },
        { text: 'Загрузить', onPress: () => void editor.load() },
      ],
    );
  return (
    <View style={[sheet.footer, { paddingBottom: insets.bottom + SPACE.m }]}>
      <ErrorText urgent text={error} />
      {isRetry ? (
        <Text style={TYPE.caption}>
          {created
            ? 'Клуб создан. Повторите загрузку фото — второй клуб не появится.'
            : 'Поля сохранены в этой попытке. Повторите отправку, чтобы получить результат.'}
        </Text>
      ) : null}
      {step === 'conflict' ? (
        <ClubButton onPress={reload}>Загрузить актуальную версию</ClubButton>
      ) : (
        <ClubButton
          primary
          disabled={busy || (!isNew && !isRetry && !isClubChanged(state))}
          onPress={() => void editor.save()}
        >
          {title}
        </ClubButton>
      )}
    </View>
  );
}

/** Asks before the editor is left with something that hasn't been saved. */
function useLeaveGuard(editor: ClubEditorStore): void {
  const state = useStore(editor.store);
  const { busy, step, created, uncertain } = state;
  // Once done, nothing counts as unsaved, or the move to the club's page would itself raise the
  // question. A retry counts even when the fields show no change, because the photo or the outcome
  // is still open.
  const isUnsaved = step !== 'done' && (busy || step === 'retry' || isClubChanged(state));
  useLeaveQuestion(isUnsaved, (leave) => {
    // After a sign-out there is nobody to ask.
    if (!editor.isCurrent()) return leave();
    // While a save runs, leave isn't called at all: the alert only asks the rider to wait.
    if (busy) {
      showAlert('Сохраняем клуб', 'Дождитесь завершения операции.', [{ text: 'Понятно' }]);
      return;
    }
    // The wording follows what is known: with created set only the photo is missing, and after an
    // uncertain attempt the club may exist, so the rider is told to check the list before founding
    // it again.
    showAlert(
      'Выйти из редактора?',
      created
        ? 'Клуб уже создан. Выбранное фото ещё не сохранено; его можно добавить позже.'
        : step === 'retry' && uncertain
          ? 'Клуб, возможно, уже создан. Проверьте список «Мои», прежде чем создавать его снова.'
          : 'Несохранённые изменения будут потеряны.',
      [
        { text: 'Продолжить редактирование', style: 'cancel' },
        { text: 'Выйти', style: 'destructive', onPress: leave },
      ],
    );
  });
}

const sheet = StyleSheet.create({
  status: { ...PAGE, justifyContent: 'center' },
  form: { flex: 1 },
  content: { gap: SPACE.l },
  picture: { alignItems: 'center', gap: SPACE.s },
  pick: { alignItems: 'center', gap: SPACE.s },
  link: { ...TYPE.strong, color: COLORS.accent },
  footer: {
    ...PAGE,
    gap: SPACE.s,
    paddingTop: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
});
