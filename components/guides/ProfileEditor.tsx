/*
 * Lets a rider apply as a guide and a guide revise the profile. The dashboard supplies the
 * server's version, and an editor mounted per revision lays a draft stored on the phone over it
 * before unlocking the form. From there the form can be saved on the phone or submitted as a
 * command, and a submission clears the stored draft. Guides who are not editing see a summary with
 * commands to show or hide the profile.
 */
import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { Text } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { TYPE } from '@/components/ui/tokens';
import { whileAccount } from '@/lib/account/accountGuard';
import { dashboard } from '@/lib/guides/api';
import { matchingProfileDraft, profileStatus } from '@/lib/guides/profileRules';
import type { GuideProfileForm, GuideRecord } from '@/lib/guides/records';
import { useRemote } from '@/lib/guides/useRemote';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { useWritten } from '@/lib/writing/useEditor';

import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';
import { useCommand, type CommandControl } from './kit/useCommand';
import { useUnsaved } from './kit/useUnsaved';
import { ProfileForm } from './ProfileForm';
import { ProfileStatus } from './ProfileStatus';

const DRAFT_KEY = 'guides:draft:profile';
/**
 * The starting form for a rider without a profile. Its values are replaced by spreading changes
 * into new objects, so this shared constant stays as it is.
 */
const EMPTY: GuideProfileForm = {
  title: '',
  description: '',
  experience: '',
  areas: [],
  photos: [],
};

/** Where a rider becomes a guide, and guides tell about themselves. */
export function ProfileEditor() {
  return <GuideGate title="Анкета гида">{(account) => <Loaded account={account} />}</GuideGate>;
}

/**
 * The editor is keyed by revision: a refresh that brings the same one leaves it mounted with what
 * was typed, and a new one mounts an editor for the new version. A rider without a profile gets a
 * fixed key.
 */
function Loaded({ account }: { account: string }) {
  const { data, error, loading, refresh } = useRemote(dashboard);
  return (
    <GuidePage refresh={() => void refresh()} loading={loading && !!data}>
      <Feedback loading={loading && !data} error={error} retry={() => void refresh()} />
      {data ? (
        <Editor
          key={data.profile?.revision ?? 'new'}
          account={account}
          guide={data.profile}
          onChanged={refresh}
        />
      ) : null}
    </GuidePage>
  );
}

interface EditorProps {
  account: string;
  guide: GuideRecord | null;
  onChanged: () => Promise<void>;
}

function Editor({ account, guide, onChanged }: EditorProps) {
  const revision = guide?.revision ?? null;
  // The revision is part of each of these keys, so text and flags kept for one version are not
  // taken for those of the next.
  const [form, setForm] = useWritten(`profile ${revision}`, () => guide?.draft ?? EMPTY);
  // Opens as a form when there is something left to fill in: no profile yet, a draft, or changes
  // asked for. In other states the summary comes first, until the guide chooses to edit or a local
  // draft is found.
  const [isEditing, setEditing] = useWritten(
    `editing ${revision}`,
    () => !guide || guide.state === 'draft' || guide.state === 'changes',
  );
  // Whether the form has edits that are not yet saved on the phone. It feeds the warning on
  // leaving.
  const [isWritten, setWritten] = useWritten(`written ${revision}`, () => false);
  // Until this is true the form is locked, since a stored draft arriving late would overwrite what
  // had been typed meanwhile.
  const [isDraftChecked, setDraftChecked] = useWritten(`checked ${revision}`, () => false);
  const [isSaving, setSaving] = useState(false);
  const [note, setNote] = useState('');
  const isPending = guide?.state === 'pending';

  useEffect(() => {
    // Coming back to the page, the rider finds the form as it was left.
    if (isDraftChecked) return undefined;
    let isHere = true;
    const isAccount = whileAccount(account);
    // Both outcomes of the read go through here. Nothing is applied after unmounting or once the
    // account has changed. Otherwise the check is marked as done even when no draft was found or
    // reading failed, as the form would stay locked without it.
    const finish = (apply: () => void) => {
      if (!isHere || !isAccount()) return;
      apply();
      setDraftChecked(true);
    };
    readCache(account, DRAFT_KEY).then(
      (stored) =>
        finish(() => {
          // While a profile is pending the stored draft is ignored, not deleted. Otherwise the
          // draft is matched against the current revision, so one written for another version need
          // not replace the server's.
          const draft = isPending ? undefined : matchingProfileDraft(stored, revision);
          if (!draft) return;
          setForm(draft);
          setEditing(true);
          setNote('Продолжаете черновик, сохранённый на этом телефоне.');
        }),
      () =>
        finish(() =>
          setNote('Не удалось открыть локальный черновик. Можно продолжить с серверной версией.'),
        ),
    );
    return () => {
      isHere = false;
    };
  }, [account, revision, isPending, isDraftChecked, setForm, setEditing, setDraftChecked]);

  const command = useCommand(account, 'profile', onChanged, {
    profileConsent: isEditing,
    // Only a submission makes the stored draft obsolete. Showing or hiding the profile runs
    // through the same command and must leave it alone.
    forget: async ({ action }) => {
      if (action === 'profile_save_submit') await saveCache(account, DRAFT_KEY, null);
    },
  });
  const locked = command.editDisabled || isSaving || !isDraftChecked;
  useUnsaved(isWritten, command, 'Несохранённые изменения анкеты будут потеряны.');

  const saveDraft = async () => {
    // Taken before the write, so that the message is not shown if the account changes while
    // waiting.
    const isAccount = whileAccount(account);
    setSaving(true);
    setNote('');
    // The revision is stored along with the form, because that is what the draft is matched
    // against when it is read again.
    const text = await saveCache(account, DRAFT_KEY, { revision, form }).then(
      () => {
        // Cleared only on success, so after a failed write the warning on leaving remains. No edit
        // can slip in between, as saving locks the form.
        setWritten(false);
        return 'Черновик сохранён на этом телефоне. Анкета ещё не отправлена на проверку.';
      },
      () => 'Не удалось сохранить черновик. Попробуйте ещё раз.',
    );
    if (isAccount()) setNote(text);
    setSaving(false);
  };

  return (
    <>
      {guide ? (
        <ProfileStatus guide={guide} />
      ) : (
        <>
          <Text accessibilityRole="header" style={TYPE.screen}>
            Станьте гидом VELQ
          </Text>
          <Text style={TYPE.caption}>
            Расскажите об опыте и местах поездок. После проверки можно добавить маршруты, цены и
            наборы групп.
          </Text>
        </>
      )}
      {guide && !isEditing ? (
        <Summary
          account={account}
          guide={guide}
          command={command}
          locked={locked}
          onEdit={() => setEditing(true)}
        />
      ) : (
        <ProfileForm
          account={account}
          guide={guide}
          form={form}
          onChange={(change) => {
            // Builds on the latest form rather than the rendered one, so a photo that finishes
            // late does not discard text typed in the meantime.
            setForm((latest) => ({ ...latest, ...change }));
            setWritten(true);
            setNote('');
          }}
          command={command}
          locked={locked}
          note={note}
          onSaveDraft={() => void saveDraft()}
        />
      )}
    </>
  );
}

interface SummaryProps {
  account: string;
  guide: GuideRecord;
  command: CommandControl;
  locked: boolean;
  onEdit: () => void;
}

/** The profile as it was sent, and whether riders find it. */
function Summary({ account, guide, command, locked, onEdit }: SummaryProps) {
  const router = useRouter();
  const { canEdit, canShow, visible } = profileStatus(guide);
  const { title, description, areas } = guide.draft;
  // The lock counts here as well, so showing and hiding wait for the draft check. Both commands
  // send an empty form together with the revision on screen.
  const disabled = locked || command.disabled;
  return (
    <>
      <Button
        title="Маршруты и цены"
        icon="route"
        onPress={() =>
          router.push({ pathname: '/guides/manage', params: { section: 'guide', view: 'routes' } })
        }
      />
      <Card>
        <Text style={TYPE.title}>{title || 'Ваша анкета'}</Text>
        <Text style={TYPE.body}>{description}</Text>
        <Text style={TYPE.caption}>{areas.map(({ label }) => label).join(' · ')}</Text>
      </Card>
      {canEdit ? <Button title="Изменить анкету" kind="secondary" onPress={onEdit} /> : null}
      {command.controls}
      {canShow ? (
        <Button
          title="Показать анкету в каталоге"
          disabled={disabled}
          onPress={() => void command.run('profile_show', account, {}, guide.revision)}
        />
      ) : null}
      {visible ? (
        <Action
          title="Скрыть анкету из каталога"
          disabled={disabled}
          onPress={() => void command.run('profile_hide', account, {}, guide.revision)}
        />
      ) : null}
    </>
  );
}
