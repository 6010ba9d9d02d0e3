/*
 * Renders the profile fields and decides when they may be sent. The form itself belongs to the
 * parent: each field reports a patch through onChange and gets its new value back as a prop.
 * Validation runs on every render but stays hidden until the first attempt to submit, which either
 * points to the errors or runs the command. Saving a draft skips validation, so an unfinished
 * profile can be kept.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { SearchAreaField } from '@/components/search/SearchAreaField';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { IconButton } from '@/components/ui/IconButton';
import { Section } from '@/components/ui/Section';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { COLORS } from '@/lib/config/palette';
import { canSubmitProfile, profileErrors, profileStatus } from '@/lib/guides/profileRules';
import type { GuideProfileForm, GuideRecord } from '@/lib/guides/records';
import type { PickedPlace } from '@/lib/search/pickedPlace';

import { Field } from './kit/Field';
import { Photos } from './kit/Photos';
import type { CommandControl } from './kit/useCommand';

/**
 * At this many areas the field for adding one disappears, and it returns once an area is removed.
 */
const MOST_AREAS = 12;

interface ProfileFormProps {
  account: string;
  /** None before the first profile has been sent. */
  guide: GuideRecord | null;
  form: GuideProfileForm;
  onChange: (change: Partial<GuideProfileForm>) => void;
  command: CommandControl;
  /** Nothing may change now. */
  locked: boolean;
  note: string;
  onSaveDraft: () => void;
}

/**
 * The order matters. A request under way hides the other labels, and a profile sent back for
 * changes reads as a repeat even if an earlier version is published. Only then does published data
 * tell an update from a first submission.
 */
function sendTitle(guide: GuideRecord | null, busy: boolean): string {
  if (busy) return 'Отправляем…';
  if (guide?.state === 'changes') return 'Отправить повторно';
  return guide?.data ? 'Отправить изменения на проверку' : 'Отправить на проверку';
}

/** What a guide tells about themselves, for the moderators to check. */
export function ProfileForm({
  account,
  guide,
  form,
  onChange,
  command,
  locked,
  note,
  onSaveDraft,
}: ProfileFormProps) {
  const [showErrors, setShowErrors] = useState(false);
  const addingPhoto = useOneAtATime();
  // Computed afresh each render, so once errors are visible, each one goes away as soon as its
  // field is corrected.
  const found = profileErrors(form);
  const errors = showErrors ? found : {};
  // The first key in the order profileErrors gives them. It is undefined without errors, and if it
  // names the areas or photos, none of the three text fields takes the focus.
  const [first] = Object.keys(errors);
  // Compares the serialized forms, so the order of keys and of list items counts: moving a photo
  // is a change. Without a guide the right side is undefined and the form always counts as
  // changed.
  const isChanged = JSON.stringify(form) !== JSON.stringify(guide?.draft);

  // Gives the text fields their shared props. At most one of them gets focusOnError, since first
  // holds a single name.
  const field = (name: 'title' | 'description' | 'experience') => ({
    value: form[name],
    onChange: (text: string) => onChange({ [name]: text }),
    error: errors[name],
    disabled: locked,
    focusOnError: first === name,
  });
  // Checks found and not errors, because the flag set on the line before takes effect only with
  // the next render and errors would still be empty on the first attempt. The first submission has
  // no revision and sends null.
  const submit = () => {
    setShowErrors(true);
    if (Object.keys(found).length > 0) command.setError('Исправьте отмеченные поля анкеты.');
    else void command.run('profile_save_submit', account, form, guide?.revision ?? null);
  };
  return (
    <>
      <Section title="О вас и поездках">
        <Field
          label="Название анкеты / имя гида"
          hint="Обязательно · от 3 символов"
          max={100}
          {...field('title')}
        />
        <Field
          label="О себе и поездках"
          hint="Обязательно · от 10 символов"
          multiline
          {...field('description')}
        />
        <Field
          label="Опыт проведения поездок"
          hint="Обязательно · от 3 символов"
          multiline
          max={2000}
          {...field('experience')}
        />
      </Section>
      <Section title="Где проводите поездки">
        <Areas areas={form.areas} locked={locked} onChange={(areas) => onChange({ areas })} />
        <ErrorText text={errors.areas} />
      </Section>
      <Section title="Фотографии">
        <Text style={TYPE.caption}>Необязательно · до 6 фото с ваших маршрутов.</Text>
        <Photos
          paths={form.photos}
          onChange={(photos) => onChange({ photos })}
          adding={addingPhoto}
          disabled={locked}
          error={errors.photos}
        />
      </Section>
      {command.controls}
      {note ? (
        <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
          {note}
        </Text>
      ) : null}
      <Button
        title={sendTitle(guide, command.busy)}
        busy={command.busy}
        disabled={
          locked || command.disabled || addingPhoto.busy || !canSubmitProfile(guide, isChanged)
        }
        onPress={submit}
      />
      <Action title="Сохранить черновик на телефоне" disabled={locked} onPress={onSaveDraft} />
      {guide && profileStatus(guide).visible ? (
        <Text style={TYPE.caption}>
          До одобрения изменений участники видят предыдущую опубликованную версию.
        </Text>
      ) : null}
    </>
  );
}

interface AreasProps {
  areas: readonly PickedPlace[];
  onChange: (areas: PickedPlace[]) => void;
  locked: boolean;
}

/**
 * Identifies an area by its city and region and ignores the label. City 5 without a region gives
 * [5,null], which differs from region 5 alone, [null,5]. Places without a search area all give
 * [null,null] and count as the same one.
 */
const areaKey = ({ searchArea }: PickedPlace) =>
  JSON.stringify([searchArea?.cityId, searchArea?.regionId]);

/**
 * Removal compares objects, not keys, so it takes out exactly the row that was pressed. The lock
 * disables the remove buttons and hides the search field altogether.
 */
function Areas({ areas, onChange, locked }: AreasProps) {
  return (
    <>
      {areas.length === 0 ? (
        <Text style={TYPE.caption}>Добавьте хотя бы один город или регион.</Text>
      ) : null}
      {areas.map((area) => (
        <View key={areaKey(area)} style={sheet.area}>
          <Text style={sheet.label}>{area.label}</Text>
          <IconButton
            icon="close"
            label={`Убрать город или регион: ${area.label}`}
            disabled={locked}
            onPress={() => onChange(areas.filter((other) => other !== area))}
          />
        </View>
      ))}
      {!locked && areas.length < MOST_AREAS ? (
        <SearchAreaField
          variant="add"
          onChange={(area) => {
            // Picking an area that is already listed changes nothing. Besides the repeated row, a
            // duplicate would give two rows the same React key.
            if (!areas.some((known) => areaKey(known) === areaKey(area))) {
              onChange([...areas, area]);
            }
          }}
        />
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  area: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  label: { ...TYPE.body, flex: 1 },
});
