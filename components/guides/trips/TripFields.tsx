/*
 * Renders the form for one trip of a route and turns what is written into either a saved trip or
 * an offer to one company; the presence of `offer` picks the mode. The written values live in one
 * `form` object, which `partOf` wraps into the bundle of values, errors and setters that the
 * sections below receive. On submit the form goes through `readTrip` or `readTripOffer`: the
 * errors found go back to the fields, and an input, if there is one, goes to `onSave`. A locked
 * trip keeps its route, dates and territory, while the meeting place and group size can still be
 * edited.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { PointPicker } from '@/components/search/PointPicker';
import { SearchAreaField } from '@/components/search/SearchAreaField';
import { Button } from '@/components/ui/Button';
import { Choices } from '@/components/ui/Choices';
import { DateField } from '@/components/ui/DateField';
import { ErrorText } from '@/components/ui/ErrorText';
import { TYPE } from '@/components/ui/tokens';
import type { Reading } from '@/lib/guides/formCheck';
import type { FormErrors as Errors } from '@/lib/guides/forms';
import { priceLabel } from '@/lib/guides/pricing';
import type { GuideProgram, OfferTerms } from '@/lib/guides/records';
import {
  readTrip,
  readTripOffer,
  tripForm,
  withProgram,
  type Company,
  type SavedTrip,
  type TripForm,
  type TripInput,
} from '@/lib/guides/tripForm';
import { useWrittenOver } from '@/lib/writing/useEditor';

import { FormErrors } from '../fields/FormErrors';
import { TimeField } from '../fields/TimeField';
import { TimezoneField } from '../fields/TimezoneField';
import { Field } from '../kit/Field';
import { TextCard } from '../kit/TextCard';
import { useUnsaved } from '../kit/useUnsaved';

/**
 * Common to both modes. `onSave` is left to the two interfaces that extend this one, because each
 * mode hands over a different type.
 */
interface FieldsProps {
  /** Of what is written here. */
  name?: string;
  /**
   * Serves three purposes: the choices shown, the values a new form starts from, and the list that
   * the check on submit reads.
   */
  programs: readonly GuideProgram[];
  /** The revision of what the form begins with. */
  version?: number;
  /**
   * Blocks the submit button, the route, the dates and the time zone. The text fields, the
   * territory and the meeting point don't receive it.
   */
  disabled: boolean;
  /** What is written here is on its way: leaving the page loses nothing. */
  isSent?: boolean;
  /**
   * Gets one general message when a submit yields no input; the details stay inside the form, at
   * the fields and in `FormErrors`.
   */
  onError: (text: string) => void;
}

interface TripProps extends FieldsProps {
  /** The trip that is being changed. */
  initial?: SavedTrip;
  /**
   * Typed as `undefined` so that a test of `offer` tells the two kinds of props apart and gives
   * `onSave` its right type.
   */
  offer?: undefined;
  /** Riders have applied: what they agreed to stays. */
  locked?: boolean;
  onSave: (input: TripInput) => void;
}

interface OfferProps extends FieldsProps {
  initial?: undefined;
  /** The company that has asked, without naming a route: the guide picks one and sets all of it. */
  offer: Company;
  /**
   * An offer can't be locked, so the code for locked trips never has to deal with a company.
   */
  locked?: false;
  onSave: (offer: OfferTerms) => void;
}

/** Another day comes with its hours, another place with its point on the map. */
const TOGETHER = [
  ['timezone', 'startDate', 'startTime', 'endDate', 'endTime'],
  ['place', 'meeting', 'coordinate'],
] as const;

/** One trip of a route, with its date and places: for a group that forms, or for one company. */
export function TripFields(props: TripProps | OfferProps) {
  // Defaults to the name `trip`, under which the written text is held; a caller with several such
  // forms has to pass different names to keep them apart.
  const { name = 'trip', programs, disabled, initial, version, offer, locked = false } = props;
  // The starting values come from a function, built from the routes, the saved trip and the
  // company. `version` goes along as the revision of those values, and `TOGETHER` as the groups of
  // fields that belong to each other.
  const [form, setForm, isChanged] = useWrittenOver(
    name,
    () => tripForm(programs, initial, offer),
    version,
    TOGETHER,
  );
  // `isSent` isn't read in this component: it reaches the hook inside `props`. The warning text
  // differs because an offer is sent, while a trip is saved.
  useUnsaved(
    isChanged,
    props,
    offer
      ? 'Неотправленный ответ будет потерян.'
      : 'Несохранённые изменения поездки будут потеряны.',
  );
  const [errors, setErrors] = useState<Errors>({});
  const part = partOf(form, setForm, errors);
  // False when nothing is chosen and also when the chosen route is no longer in the list. The
  // button then stays disabled until another route is picked, except on a locked trip, whose route
  // can't be changed here.
  const hasProgram = programs.some(({ id }) => id === form.program);

  // `Input` ties the reading to its callback, so a trip can't be passed to the handler of an offer
  // or the other way round.
  const save = <Input,>(
    { errors: found, input }: Reading<Input>,
    onSave: (input: Input) => void,
  ) => {
    // Replaces the whole set, also after a good reading, so that marks of an earlier attempt don't
    // stay on fields that have been corrected.
    setErrors(found);
    if (input) onSave(input);
    else props.onError('Проверьте отмеченные поля формы.');
  };
  const submit = () => {
    // The test is on `props.offer`, not on the destructured `offer`, because it has to narrow
    // `props` for `props.onSave` to have the matching type. `initial` and `locked` matter to the
    // check of a trip only.
    if (props.offer) save(readTripOffer(form, programs), props.onSave);
    else save(readTrip(form, programs, initial, locked), props.onSave);
  };
  return (
    <>
      <TextCard title="Маршрут и даты">
        {locked && initial ? (
          <LockedPlan initial={initial} />
        ) : (
          <ProgramChoice {...part} programs={programs} disabled={disabled} />
        )}
        <Dates {...part} disabled={disabled || locked} />
        {locked ? (
          <Text style={TYPE.body}>Территория: {form.place?.label}</Text>
        ) : (
          <SearchAreaField value={form.place} onChange={(place) => part.set({ place })} />
        )}
        <ErrorText small text={errors.place} />
      </TextCard>
      <TextCard title="Организация поездки">
        <Field
          label="Точное место встречи (участникам после подтверждения)"
          multiline
          max={2000}
          {...part.field('meeting')}
        />
        {offer ? <CompanySize {...part} /> : <GroupSize {...part} />}
      </TextCard>
      {offer ? <OfferConditions {...part} /> : null}
      <FormErrors errors={errors} />
      <Button
        title={submitTitle(props)}
        disabled={disabled || (!locked && !hasProgram)}
        onPress={submit}
      />
    </>
  );
}

/**
 * The order decides: a locked trip normally has `initial` too, so `locked` must be asked before
 * it, or its button would promise to save the whole trip.
 */
function submitTitle({ offer, locked, initial }: TripProps | OfferProps): string {
  if (offer) return 'Отправить точные условия';
  if (locked) return 'Сохранить организационные детали';
  return initial ? 'Сохранить поездку' : 'Открыть набор группы';
}

/**
 * Names of the fields whose value is plainly a string. Those that may be null or hold an object,
 * such as `coordinate`, drop out, so `field` can't bind them to a text input.
 */
type TextName = {
  [Name in keyof TripForm]: TripForm[Name] extends string ? Name : never;
}[keyof TripForm];

/** What each part of the form needs to show and change its fields. */
function partOf(form: TripForm, setForm: (form: TripForm) => void, errors: Errors) {
  // Keys come in the order in which the check added them, so the first error found is the one that
  // takes the focus. Without errors this is undefined and matches no field.
  const [first] = Object.keys(errors);
  // Builds on the form of this render. Two calls in one handler would both start from the same
  // form and the second would undo the first, so fields that change together must go into one
  // call.
  const set = (change: Partial<TripForm>) => setForm({ ...form, ...change });
  return {
    form,
    errors,
    set,
    setForm,
    /** `key`: under which the check of the form names it. */
    field: (name: TextName, key: string = name) => ({
      value: form[name],
      onChange: (value: string) => set({ [name]: value }),
      error: errors[key],
      focusOnError: first === key,
    }),
  };
}

/**
 * Derived from `partOf`, so a helper added there is available to each section without a second
 * declaration.
 */
type Part = ReturnType<typeof partOf>;

/**
 * Takes the title from the pricing saved with the trip, not from the list of routes, so it shows
 * even if the route has since left that list.
 */
function LockedPlan({ initial }: { initial: SavedTrip }) {
  return (
    <>
      <Text style={TYPE.strong}>{initial.pricing.title}</Text>
      <Text style={TYPE.caption}>
        Маршрут, даты, часовой пояс и территория зафиксированы в заявках. Для новых условий создайте
        другую поездку.
      </Text>
      <Text style={TYPE.caption}>Стоимость и услуги сохранены в условиях поездки.</Text>
    </>
  );
}

type ProgramChoiceProps = Part & Pick<FieldsProps, 'programs'> & { disabled: boolean };

function ProgramChoice({ form, errors, setForm, programs, disabled }: ProgramChoiceProps) {
  // Undefined if the form names no listed route; the line with price and paid days is then left
  // out.
  const chosen = programs.find(({ id }) => id === form.program);
  return (
    <>
      <Choices
        title="Маршрут"
        options={Object.fromEntries(programs.map(({ id, data }) => [id, data.title]))}
        value={form.program ?? ''}
        disabled={disabled}
        onChange={(id) => {
          // `Choices` gives back only an id, while `withProgram` needs the whole route. An id that
          // isn't in the list changes nothing.
          const program = programs.find((other) => other.id === id);
          // `withProgram` returns a complete form, because a route brings more than its id; hence
          // `setForm` and not `set`.
          if (program) setForm(withProgram(form, program));
        }}
      />
      <ErrorText small text={errors.program} />
      {chosen ? (
        <Text style={TYPE.caption}>
          {priceLabel(chosen.data)} · {chosen.data.days} оплачиваемых дн.
        </Text>
      ) : null}
    </>
  );
}

/**
 * The check names the start date `date`, not `startDate`, so its error is read under that key. An
 * empty end date is shown as the day of the start. The times and the zone have no error line of
 * their own here.
 */
function Dates({ form, errors, set, disabled }: Part & { disabled: boolean }) {
  return (
    <>
      <DateField
        label="Дата начала"
        value={form.startDate}
        onChange={(startDate) => set({ startDate })}
        error={errors.date}
        disabled={disabled}
      />
      <TimeField
        label="Время начала"
        value={form.startTime}
        onChange={(startTime) => set({ startTime })}
        disabled={disabled}
      />
      <DateField
        label="Дата окончания"
        placeholder="В день начала"
        value={form.endDate}
        onChange={(endDate) => set({ endDate })}
        error={errors.endDate}
        disabled={disabled}
      />
      <TimeField
        label="Время окончания"
        value={form.endTime}
        onChange={(endTime) => set({ endTime })}
        disabled={disabled}
      />
      <TimezoneField
        value={form.timezone}
        onChange={(timezone) => set({ timezone })}
        disabled={disabled}
      />
    </>
  );
}

/**
 * The meeting point is either whole or null: if the picker reports latitude 55 with longitude
 * null, `coordinate` becomes null and no half point is kept. Spreading a null `coordinate` simply
 * passes no position to the picker.
 */
function GroupSize({ form, set, field }: Part) {
  return (
    <>
      <PointPicker
        privatePoint
        {...form.coordinate}
        near={form.place}
        onChange={(latitude, longitude) =>
          set({
            coordinate: latitude === null || longitude === null ? null : { latitude, longitude },
          })
        }
      />
      <Field
        label="Всего клиентских мест (гиды не учитываются)"
        number="whole"
        max={2}
        {...field('capacity')}
      />
      <Field label="Минимум участников для поездки" number="whole" max={2} {...field('minimum')} />
    </>
  );
}

/**
 * The number of people is kept in `capacity`, as for a group, but the check of an offer reports it
 * as `party`. Without the second argument its error wouldn't appear at this field.
 */
function CompanySize({ field }: Part) {
  return (
    <>
      <Field
        label="Всего человек, включая заявителя"
        number="whole"
        max={2}
        {...field('capacity', 'party')}
      />
      <Field
        label="Сколько нужно мотоциклов в аренду"
        number="whole"
        max={2}
        {...field('rentals')}
      />
    </>
  );
}

/**
 * Shown for an offer only. Two errors go by other names than their fields: `cancellation` is
 * reported as `cancel`, and the expiry date as `expires`.
 */
function OfferConditions({ form, errors, set, field }: Part) {
  return (
    <TextCard title="Точная цена и условия для компании">
      <Text style={TYPE.caption}>
        Условия заполнены из маршрута. Уточните их для этой компании, включая все доплаты.
      </Text>
      <Field
        label="За всю компанию и всю поездку, ₽"
        number="decimal"
        max={12}
        {...field('total')}
      />
      <Field
        label="Все включённые услуги, в том числе аренда"
        multiline
        max={2000}
        {...field('included')}
      />
      <Field label="Доплаты и что не включено" multiline max={2000} {...field('excluded')} />
      <Field
        label="Условия отмены и переноса"
        multiline
        max={2000}
        {...field('cancellation', 'cancel')}
      />
      <DateField
        label="Предложение действует до"
        value={form.expiryDate}
        onChange={(expiryDate) => set({ expiryDate })}
        error={errors.expires}
      />
      <TimeField
        label="Время окончания предложения"
        value={form.expiryTime}
        onChange={(expiryTime) => set({ expiryTime })}
      />
    </TextCard>
  );
}
