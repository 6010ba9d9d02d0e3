/*
 * Edits how the ride goes: discipline and rider levels for any event, plus details that appear
 * once the form has an event. Presses and typed text go into the shared draft through form.field
 * or form.change, and the values shown are read back from it, so the components here hold no state
 * of their own. The same draft is condensed into one line for the folded view.
 */
import { StyleSheet, Text, View } from 'react-native';

import { PointPicker } from '@/components/search/PointPicker';
import { ErrorText } from '@/components/ui/ErrorText';
import { ACCENT_TINT, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { EXPERIENCE_LABELS } from '@/lib/events/event';
import { DISCIPLINES } from '@/lib/profile/riderLabels';

import { ChoiceGroup } from './ChoiceGroup';
import { FormField } from './FormField';
import type { EventFormState } from './useEventForm';

const KINDS = { ride: 'Покатушка', race: 'Гонка' } as const;
const PRECISIONS = { area: 'Район катания', venue: 'Точное место' } as const;
/**
 * Keys equal labels because pace is free text: a press stores the word itself, and the «Как едем»
 * field, bound to the same draft.pace, shows it. Typing «Средний, ждём всех» there leaves none of
 * the three selected, as the comparison is exact.
 */
const PACES = { Спокойный: 'Спокойный', Средний: 'Средний', Быстрый: 'Быстрый' } as const;

/** The answers in a few words, while they are folded away. */
export function ridingSummary({ draft }: EventFormState): string {
  // An ordinary ride adds an empty string, as does an empty list of levels; the filter removes
  // them so that no stray separator remains. A ride without levels reads as the discipline alone,
  // while a race starts with «Гонка · ».
  return [
    draft.kind === 'race' ? 'Гонка' : '',
    DISCIPLINES[draft.discipline],
    draft.experiences.map((level) => EXPERIENCE_LABELS[level]).join(', '),
  ]
    .filter(Boolean)
    .join(' · ');
}

/** How people ride there. What a published event can tell beyond that comes with it. */
export function RidingSection({ form }: { form: EventFormState }) {
  // Two conditions are at work below: the choice of kind depends on form.mode, while PlaceMeaning
  // and PublishedDetails depend on form.event.
  const { draft, errors, disabled, field } = form;
  // A press on a level toggles it by building a new array, leaving the one in the draft untouched.
  // Added levels go to the end, so the list, and with it ridingSummary, follows the order of
  // presses. Taking off the last one leaves an empty list.
  const { experiences } = draft;
  return (
    <>
      {form.mode === 'edit' ? (
        <ChoiceGroup
          options={KINDS}
          isSelected={(kind) => kind === draft.kind}
          onPress={(kind) => field('kind', kind)}
          disabled={disabled}
        />
      ) : null}
      {form.event ? <PlaceMeaning form={form} /> : null}
      <ChoiceGroup
        label="Дисциплина"
        options={DISCIPLINES}
        isSelected={(discipline) => discipline === draft.discipline}
        onPress={(discipline) => field('discipline', discipline)}
        disabled={disabled}
      />
      <View>
        <ChoiceGroup
          label="Опыт участников"
          hint="Можно выбрать несколько уровней."
          options={EXPERIENCE_LABELS}
          many
          isSelected={(level) => experiences.includes(level)}
          onPress={(level) =>
            field(
              'experiences',
              experiences.includes(level)
                ? experiences.filter((other) => other !== level)
                : [...experiences, level],
            )
          }
          disabled={disabled}
        />
        <ErrorText small text={errors.experiences} />
      </View>
      {form.event ? <PublishedDetails form={form} /> : null}
    </>
  );
}

/**
 * The name edited here is the same meeting_area that PlaceSection fills from the map, so picking
 * another point replaces what was typed. A precision other than 'venue' gets the hint for an area.
 */
function PlaceMeaning({ form }: { form: EventFormState }) {
  const { draft } = form;
  return (
    <>
      <FormField
        form={form}
        name="meeting_area"
        label="Название места"
        hint="Трасса, лес или ориентир. Можно уточнить название с карты."
        maxLength={500}
      />
      <ChoiceGroup
        label="Что показывает точка"
        hint={
          draft.location_precision === 'venue'
            ? 'Точка обозначает точное место катания для выбранной аудитории.'
            : 'Точка обозначает район. Точное место сбора можно сообщить только участникам ниже.'
        }
        options={PRECISIONS}
        isSelected={(precision) => precision === draft.location_precision}
        onPress={(precision) => form.field('location_precision', precision)}
        disabled={form.disabled}
      />
    </>
  );
}

/**
 * The meeting point lives in meeting_lat and meeting_lng. Keep it apart from the public_lat and
 * public_lng of PlaceSection, because the note here promises that the meeting place is seen by the
 * author and participants alone. Both coordinates go into one change so that half a point isn't
 * written, and an error for the pair is shown under the name meeting_lat.
 */
function PublishedDetails({ form }: { form: EventFormState }) {
  const { draft, errors, disabled } = form;
  return (
    <>
      <ChoiceGroup
        label="Темп"
        options={PACES}
        isSelected={(pace) => pace === draft.pace}
        onPress={(pace) => form.field('pace', pace)}
        disabled={disabled}
      />
      <FormField
        form={form}
        name="pace"
        label="Как едем"
        hint="Выберите темп выше или опишите: «Ждём всех, часто останавливаемся»."
        maxLength={200}
      />
      <FormField
        form={form}
        name="terrain"
        label="Маршрут и препятствия"
        hint="Например: лесные тропы, небольшой брод, сложные участки можно объехать."
        maxLength={1000}
        multiline
      />
      <FormField
        form={form}
        name="description"
        label="Подробности · необязательно"
        hint="План поездки и что взять с собой."
        maxLength={5000}
        multiline
      />
      <View style={sheet.note}>
        <Text style={TYPE.strong}>Место сбора участников</Text>
        <Text style={TYPE.body}>
          Эту информацию увидят только автор и те, кто присоединился к выезду.
        </Text>
      </View>
      <FormField
        form={form}
        name="meeting_details"
        label="Как найти место сбора · необязательно"
        hint="Например: парковка у въезда, встречаемся за 15 минут."
        maxLength={2000}
        multiline
      />
      <View>
        <PointPicker
          privatePoint
          latitude={draft.meeting_lat}
          longitude={draft.meeting_lng}
          disabled={disabled}
          onChange={(latitude, longitude) =>
            form.change({ meeting_lat: latitude, meeting_lng: longitude }, ['meeting_lat'])
          }
        />
        <ErrorText small text={errors.meeting_lat} />
      </View>
      <FormField form={form} name="organizer" label="Организатор · необязательно" maxLength={200} />
      <FormField
        form={form}
        name="official_url"
        label="Ссылка организатора · необязательно"
        hint="Полная ссылка: https://…"
        maxLength={2000}
      />
      <FormField
        form={form}
        name="gpx_url"
        label="Ссылка на GPX · необязательно"
        hint="Файл маршрута: https://…"
        maxLength={2000}
      />
    </>
  );
}

const sheet = StyleSheet.create({
  note: {
    padding: SPACE.m,
    gap: SPACE.xs,
    borderRadius: RADIUS.card,
    backgroundColor: ACCENT_TINT,
  },
});
