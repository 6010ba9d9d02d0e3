/*
 * Loads a saved route or starts an empty one, keeps its draft, and sends it to be published,
 * directly or after a preview. The id from the address decides between the two starts, with new
 * standing for a route not saved yet. Both ways of sending pass through check, which validates the
 * draft and turns it into terms before anything leaves the form. Saving and hiding share one
 * command, so its disabled state and its controls apply to both. Once a command succeeds, the
 * guide is led back to the list of routes.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { Text } from 'react-native';

import { useLeadOn } from '@/components/header/useLeadOn';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { programDetail } from '@/lib/guides/api';
import { programErrors, type FormErrors as Errors } from '@/lib/guides/forms';
import { isAsSaved, programTerms } from '@/lib/guides/programForm';
import type { GuideProgram, ProgramTerms } from '@/lib/guides/records';
import { useRemote } from '@/lib/guides/useRemote';

import { FormErrors } from './fields/FormErrors';
import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';
import { Photos } from './kit/Photos';
import { useCommand, type CommandControl } from './kit/useCommand';
import { ProgramFields } from './programs/ProgramFields';
import { Terms } from './programs/Terms';
import { useProgramDraft } from './programs/useProgramDraft';

const NEW = 'new';

/** Where a guide writes a route and its price. */
export function ProgramEditor() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return (
    <GuideGate title={id === NEW ? 'Новый маршрут' : 'Мой маршрут'}>
      {(account) => <Loaded key={id} account={account} id={id} />}
    </GuideGate>
  );
}

function Loaded({ account, id }: { account: string; id: string }) {
  const isNew = id === NEW;
  // A new route has nothing to fetch, so the loader yields null. The editor opens for it without
  // waiting, since isNew is tested before data below.
  const { data, error, loading, refresh } = useRemote(
    async () => (isNew ? null : programDetail(id)),
    [id],
  );
  // The revision is the key, so a newer saved version mounts a fresh editor and drops the errors
  // and preview that belonged to the older one.
  if (isNew || data) return <Editor key={data?.revision} account={account} program={data} />;
  return (
    <GuidePage>
      <Feedback loading={loading} error={error} retry={() => void refresh()} />
    </GuidePage>
  );
}

function Editor({ account, program }: { account: string; program: GuideProgram | null }) {
  const router = useRouter();
  const leadOn = useLeadOn();
  const { draft, setDraft, status, ready, discard } = useProgramDraft(account, program);
  const [errors, setErrors] = useState<Errors>({});
  const [preview, setPreview] = useState<ProgramTerms | null>(null);
  const addingPhoto = useOneAtATime();
  // All unsaved routes use the command name program:new. What tells them apart on the server side
  // is draft.id, which save sends along.
  const command = useCommand(
    account,
    `program:${program?.id ?? NEW}`,
    () =>
      leadOn(() =>
        router.dismissTo({
          pathname: '/guides/manage',
          params: { section: 'guide', view: 'routes' },
        }),
      ),
    { forget: discard },
  );
  // A photo on its way blocks saving, preview and hiding, but not typing: the fields follow
  // command.editDisabled instead.
  const disabled = command.disabled || addingPhoto.busy;

  // Sends the revision this form was loaded with, or null for a route that was never saved.
  const save = (terms: ProgramTerms) =>
    void command.run('program_save', draft.id, terms, program?.revision ?? null);
  // Passes finished terms on to save or to setPreview. With one bad field, found has one key, the
  // message is set and next is not called.
  const check = (next: (terms: ProgramTerms) => void) => {
    const found = programErrors(draft.form, draft.price, draft.days, draft.max);
    // The whole set is replaced on each check, so marks on fields corrected since the last attempt
    // disappear.
    setErrors(found);
    if (Object.keys(found).length > 0) {
      command.setError('Проверьте отмеченные поля формы.');
      return;
    }
    command.setError('');
    // programTerms may still throw on a draft that passed the checks, and that reason is shown
    // through the command. A failed save does not end up here, because its promise is not awaited.
    try {
      next(programTerms(draft));
    } catch (reason) {
      command.fail(reason);
    }
  };

  // The preview holds the terms as checked when it was opened, and saving from it sends exactly
  // those. The editor stays mounted meanwhile, so going back finds the draft intact. Different
  // page keys keep React from carrying page state between form and preview.
  if (preview) {
    return (
      <GuidePage key="preview">
        <Preview
          terms={preview}
          command={command}
          onSave={() => save(preview)}
          onBack={() => setPreview(null)}
        />
      </GuidePage>
    );
  }
  // Until the draft is ready the page shows its status line alone, so nothing can be typed or sent
  // too early.
  return (
    <GuidePage key="form">
      <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
        {status}
      </Text>
      {ready ? (
        <>
          <ProgramFields
            draft={draft}
            onChange={setDraft}
            errors={errors}
            disabled={command.editDisabled}
            addingPhoto={addingPhoto}
          />
          <ErrorText
            text={
              program?.suspended
                ? 'Маршрут скрыт администратором. Изменения не снимают ограничение.'
                : null
            }
          />
          <FormErrors errors={errors} />
          {command.controls}
          <Button
            title="Сохранить и опубликовать"
            disabled={disabled}
            onPress={() => check(save)}
          />
          <Action
            title="Посмотреть перед публикацией"
            disabled={disabled}
            onPress={() => check(setPreview)}
          />
          {program?.published ? (
            <Hiding
              isChanged={!isAsSaved(draft, program)}
              disabled={disabled}
              onHide={() => void command.run('program_hide', program.id, {}, program.revision)}
            />
          ) : null}
        </>
      ) : null}
    </GuidePage>
  );
}

interface PreviewProps {
  terms: ProgramTerms;
  command: CommandControl;
  onSave: () => void;
  onBack: () => void;
}

/**
 * Draws command.controls itself, because the form that otherwise shows them is not on screen
 * during a preview.
 */
function Preview({ terms, command, onSave, onBack }: PreviewProps) {
  return (
    <>
      <Text accessibilityRole="header" style={TYPE.section}>
        Перед публикацией
      </Text>
      <Text style={TYPE.caption}>
        Так участники увидят ваш маршрут. Проверьте цену, услуги и отмену.
      </Text>
      <Photos paths={terms.photos} />
      <Terms data={terms} />
      {command.controls}
      <Button title="Сохранить и опубликовать" disabled={command.disabled} onPress={onSave} />
      <Button
        title="Вернуться к редактированию"
        kind="secondary"
        disabled={command.disabled}
        onPress={onBack}
      />
    </>
  );
}

interface HidingProps {
  /**
   * True when the draft differs from the saved route; it blocks hiding even if disabled is false.
   */
  isChanged: boolean;
  disabled: boolean;
  onHide: () => void;
}

/** Hiding keeps what is saved, so nothing else may be in the form. */
function Hiding({ isChanged, disabled, onHide }: HidingProps) {
  // The hide command is sent with an empty input, so edits in the form would not go with it. The
  // text explains why the button is off.
  return (
    <>
      {isChanged ? (
        <Text style={TYPE.caption}>
          Перед скрытием маршрута опубликуйте изменения или верните поля к сохранённым значениям.
          Черновик останется на устройстве.
        </Text>
      ) : null}
      <Button
        title="Скрыть маршрут из каталога"
        kind="secondary"
        disabled={disabled || isChanged}
        onPress={onHide}
      />
    </>
  );
}
