/*
 * Lets a guide turn a request into an offer, starting from a form prefilled from the request, the
 * program and the area. The edited form lives in the main component; the folded part below gets it
 * with a setter and keeps nothing itself, so folding loses no input. Total and deadline are worked
 * out from the form at each render, and their helpers catch what half-typed text throws. On submit
 * readOffer either yields terms for onSave or errors, which mark the fields.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { SearchAreaField } from '@/components/search/SearchAreaField';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { DateField } from '@/components/ui/DateField';
import { ErrorText } from '@/components/ui/ErrorText';
import { TYPE } from '@/components/ui/tokens';
import { offerDeadline, tripDate, zoneLabel } from '@/lib/guides/dates';
import type { FormErrors as Errors } from '@/lib/guides/forms';
import {
  lastDay,
  offerForm,
  offerStart,
  readOffer,
  requestedTerms,
  type OfferForm,
} from '@/lib/guides/offerForm';
import { parseRubles, rubles } from '@/lib/guides/pricing';
import type { GuideProgram, GuideRequest, OfferTerms } from '@/lib/guides/records';
import { peopleText } from '@/lib/guides/tripRules';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import { useNow } from '@/lib/time/useNow';
import { useWrittenOver } from '@/lib/writing/useEditor';

import { FormErrors } from '../fields/FormErrors';
import { TimeField } from '../fields/TimeField';
import { TimezoneField } from '../fields/TimezoneField';
import { Field } from '../kit/Field';
import { TextCard } from '../kit/TextCard';
import { useUnsaved } from '../kit/useUnsaved';

interface RequestOfferFormProps {
  /** Of what is written here. */
  name?: string;
  request: GuideRequest;
  /** The route that the rider asks for. */
  program: GuideProgram;
  /** Where the guide rides. */
  area: PickedPlace | null;
  disabled: boolean;
  /** What is written here is on its way: leaving the page loses nothing. */
  isSent?: boolean;
  /**
   * Gets the terms that readOffer produced, not the raw form.
   */
  onSave: (offer: OfferTerms) => void;
  /**
   * Gets one general message; the errors of single fields stay in this form.
   */
  onError: (text: string) => void;
}

/** The guide's answer, filled in so far that most only need to send it. */
export function RequestOfferForm({
  name = 'answer',
  request,
  program,
  area,
  disabled,
  isSent,
  onSave,
  onError,
}: RequestOfferFormProps) {
  // Supplies the title, the length in days and the price_from flag. The values being edited are in
  // form, not here.
  const terms = requestedTerms(request, program);
  const { party_size: party, rentals } = request.data;
  // Timezone, dates and times are named as one group because they mean something only together: a
  // start time fixes a moment only with its date and zone. The revision goes along so that the
  // hook can tell which state of the request the form belongs to.
  const [form, setForm, isChanged] = useWrittenOver(
    name,
    () => offerForm(request, program, area),
    request.revision,
    [['timezone', 'startDate', 'startTime', 'endDate', 'endTime']],
  );
  useUnsaved(isChanged, { isSent }, 'Неотправленный ответ будет потерян.');
  const [errors, setErrors] = useState<Errors>({});
  // Starts unfolded when there are rentals or the price is a "from" price, as the total then needs
  // the guide's own figure. With 0 rentals and a fixed price it starts folded. This is an initial
  // value: a later change of the request doesn't unfold it.
  const [isOpen, setOpen] = useState(rentals > 0 || terms.price_from);
  // Spreads over the form of this render, so fields that change together must go in one call; a
  // second call in the same handler would undo the first. That is why the start date is set along
  // with the end date.
  const set = (change: Partial<OfferForm>) => setForm({ ...form, ...change });
  // The deadline depends on the present time as well as the form, so the text is renewed each
  // minute while the guide is writing.
  const deadline = deadlineText(form, useNow('minute'));

  const submit = () => {
    const { errors: found, input } = readOffer(form, request, program);
    // Set before the branch, so marks from an earlier attempt are replaced whether or not this one
    // succeeds.
    setErrors(found);
    if (input) {
      onSave(input);
      return;
    }
    // Unfolds the details because most marked fields are drawn there and couldn't be seen or
    // focused while folded.
    setOpen(true);
    onError('Проверьте отмеченные поля.');
  };
  // Picking a new start date recomputes the end date with lastDay, replacing an end date chosen by
  // hand in the details.
  return (
    <TextCard title="Ваш ответ участнику">
      <Text style={TYPE.body}>
        {terms.title} · {peopleText(party)}
      </Text>
      <DateField
        label="Дата поездки"
        value={form.startDate}
        onChange={(startDate) => set({ startDate, endDate: lastDay(startDate, terms) })}
        error={errors.date}
        disabled={disabled}
      />
      <Text style={TYPE.body}>
        {form.startTime} — {form.endTime}
        {terms.days > 1 ? ` · ${terms.days} дн.` : ''} · {zoneLabel(form.timezone)}
      </Text>
      <Text style={TYPE.body}>Место: {form.place?.label ?? 'Нужно выбрать'}</Text>
      <Text style={TYPE.strong}>За всю компанию: {totalText(form.total)}</Text>
      {terms.price_from ? (
        <Text style={TYPE.caption}>
          В прайсе цена «от». Проверьте и укажите точную сумму за компанию.
        </Text>
      ) : null}
      {rentals > 0 ? (
        <Text style={TYPE.caption}>
          Нужна аренда: {rentals}. Укажите её стоимость и условия в итоговом предложении.
        </Text>
      ) : null}
      <Action
        title={isOpen ? 'Свернуть детали' : 'Изменить время, место или стоимость'}
        onPress={() => setOpen(!isOpen)}
      />
      {isOpen ? (
        <Details
          form={form}
          set={set}
          errors={errors}
          disabled={disabled}
          hasLastDay={terms.days > 1}
        />
      ) : (
        <>
          <Text style={TYPE.caption}>Включено: {form.included}</Text>
          {form.excluded ? <Text style={TYPE.caption}>Отдельно: {form.excluded}</Text> : null}
          <Text style={TYPE.caption}>Отмена: {form.cancellation}</Text>
        </>
      )}
      {deadline ? (
        <Text style={TYPE.caption}>
          Участник сможет ответить до {deadline}. До его согласия поездка не подтверждена.
        </Text>
      ) : null}
      <FormErrors errors={errors} />
      <Button title="Отправить предложение" disabled={disabled} onPress={submit} />
    </TextCard>
  );
}

/**
 * Runs on whatever is typed so far. Text that doesn't parse gives the prompt; without the catch
 * the error would be thrown during rendering.
 */
function totalText(total: string): string {
  try {
    return rubles(parseRubles(total));
  } catch {
    return 'Укажите стоимость';
  }
}

/**
 * Builds the start from the form, derives the deadline from it and now, then prints it in the
 * form's zone. If a step throws, as an unfinished form may cause, the result is empty and the
 * caller leaves out the sentence.
 */
function deadlineText(form: OfferForm, now: number): string {
  try {
    return tripDate(offerDeadline(offerStart(form), now), form.timezone);
  } catch {
    return '';
  }
}

interface DetailsProps {
  form: OfferForm;
  set: (change: Partial<OfferForm>) => void;
  errors: Errors;
  disabled: boolean;
  /** The trip lasts longer than a day. */
  hasLastDay: boolean;
}

function Details({ form, set, errors, disabled, hasLastDay }: DetailsProps) {
  // The first error's key decides which field may take focus. With errors under price and then
  // included, the total gets focusOnError and the other doesn't. If the first key is end, no text
  // field does.
  const [first] = Object.keys(errors);
  // Makes the shared props of a text field. The key is separate from the name because an error may
  // be filed under another word: the total reads form.total but errors.price.
  const field = (
    name: 'meeting' | 'total' | 'included' | 'excluded' | 'cancellation',
    key: string = name,
  ) => ({
    value: form[name],
    onChange: (value: string) => set({ [name]: value }),
    error: errors[key],
    disabled,
    focusOnError: first === key,
  });
  // A one-day trip shows no end date; the form still has one, which follows the start date. While
  // disabled, the area search is removed rather than shown locked.
  return (
    <>
      <TimeField
        label="Начало"
        value={form.startTime}
        onChange={(startTime) => set({ startTime })}
        disabled={disabled}
      />
      {hasLastDay ? (
        <DateField
          label="Дата окончания"
          value={form.endDate}
          onChange={(endDate) => set({ endDate })}
          disabled={disabled}
        />
      ) : null}
      <TimeField
        label="Окончание"
        value={form.endTime}
        onChange={(endTime) => set({ endTime })}
        disabled={disabled}
      />
      <ErrorText small text={errors.end} />
      <TimezoneField
        value={form.timezone}
        onChange={(timezone) => set({ timezone })}
        disabled={disabled}
      />
      {disabled ? null : (
        <SearchAreaField value={form.place} onChange={(place) => set({ place })} />
      )}
      <ErrorText small text={errors.place} />
      <Field label="Место встречи" max={2000} {...field('meeting')} />
      <Field
        label="Итого за всю компанию, ₽"
        number="decimal"
        max={12}
        {...field('total', 'price')}
      />
      <Field label="Что входит" multiline max={2000} {...field('included')} />
      <Field label="Доплаты и что не включено" multiline max={2000} {...field('excluded')} />
      <Field label="Отмена и перенос" multiline max={2000} {...field('cancellation')} />
    </>
  );
}
