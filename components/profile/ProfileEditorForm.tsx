import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';

import { StartNumberField } from '@/components/account/StartNumberField';
import { LocationField } from '@/components/search/LocationField';
import { styles } from '@/components/ui/accountStyles';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardDoneBar, KeyboardForm } from '@/components/ui/keyboard';
import { Section } from '@/components/ui/Section';
import { ErrorState } from '@/components/ui/StateMessage';
import { SPACE } from '@/components/ui/tokens';
import { useRetryOnline } from '@/lib/platform/networkReturn';
import { createProfileEditor } from '@/lib/profile/profileEditor';
import { PROFILE_TEXTS } from '@/lib/social/profileTexts';
import { useEditor } from '@/lib/writing/useEditor';

import { EditorAvatar } from './EditorAvatar';
import { EditorGarage } from './EditorGarage';
import { EditorStatus } from './EditorStatus';
import { Field } from './Field';
import { ProfileEditorSkeleton } from './ProfileEditorSkeleton';
import { RidingChoices } from './RidingChoices';
import { SocialLinksEditor } from './SocialLinksEditor';
import { useLeaveGuard } from './useLeaveGuard';

/** The whole profile on one page. It has no save button: what is typed saves itself. */
export function ProfileEditorForm({ owner }: { owner: string }) {
  const editor = useEditor('profile', () => createProfileEditor(owner));
  const state = useStore(editor.store);
  useLeaveGuard(editor, state.unsaved);
  useRetryOnline(!state.loading && !state.form, () => void editor.load());

  const { form, errors, avatarBusy: busy } = state;
  if (state.loading) return <ProfileEditorSkeleton />;
  if (!form) {
    return (
      <ErrorState text={state.status || 'Профиль недоступен'} onRetry={() => void editor.load()} />
    );
  }
  return (
    <>
      <KeyboardForm style={sheet.page} contentContainerStyle={[styles.content, sheet.content]}>
        <EditorAvatar
          name={form.name}
          url={form.avatar_url}
          busy={busy}
          notice={state.avatarNotice}
          failed={state.avatarFailed}
          onPick={() => void editor.pickAvatar()}
          onRemove={() => void editor.removeAvatar()}
        />

        <View style={sheet.section}>
          <Field
            label="Имя или ник"
            placeholder="Как к вам обращаться"
            error={errors.name}
            disabled={busy}
            value={form.name}
            onChange={(name) => editor.change({ name })}
          />
          <StartNumberField
            value={form.start_number ?? ''}
            error={errors.start_number}
            disabled={busy}
            onChange={(start_number) => editor.change({ start_number })}
          />
          <LocationField
            value={state.place}
            city={form.city}
            region={form.region}
            error={errors.location}
            disabled={busy}
            onChange={editor.choosePlace}
          />
          <Field
            label="О себе"
            placeholder="Где катаетесь, какую компанию ищете"
            hint={`${form.bio.length} / ${PROFILE_TEXTS.bio.maxLength} · необязательно`}
            multiline
            error={errors.bio}
            disabled={busy}
            value={form.bio}
            onChange={(bio) => editor.change({ bio })}
          />
        </View>

        <Section style={sheet.section} title="Как вы катаетесь">
          <RidingChoices form={form} errors={errors} disabled={busy} onChange={editor.change} />
        </Section>

        <Section style={sheet.section} title="Соцсети">
          <SocialLinksEditor
            links={state.links}
            disabled={busy}
            showErrors={state.showLinkErrors}
            onChange={editor.changeLinks}
            onAdd={editor.addLink}
          />
          <ErrorText text={errors.social_links} />
        </Section>

        <Section style={sheet.section} title="Гараж">
          <EditorGarage
            owner={owner}
            motorcycles={form.motorcycles}
            disabled={busy}
            onAdd={editor.addMotorcycle}
            onDiscard={editor.discardMotorcycle}
            onSaved={() => void editor.refreshMotorcycles()}
          />
        </Section>
      </KeyboardForm>
      <EditorStatus state={state} onSave={() => void editor.save()} />
      <KeyboardDoneBar />
    </>
  );
}

const sheet = StyleSheet.create({
  page: { flex: 1 },
  content: { gap: SPACE.xxl, paddingBottom: SPACE.xxl },
  section: { gap: SPACE.l },
});
