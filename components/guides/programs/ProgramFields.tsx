/*
 * Lays out the form for a route in four cards: the route and its riders, the price, services and
 * conditions, and photos. It holds no state of its own: values come from `draft`, and each edit
 * goes up as a function that the parent applies to its latest draft. Small helpers build the props
 * that the fields share, so value, change, error and focus are wired the same way throughout.
 */
import { Text } from 'react-native';

import { Choices } from '@/components/ui/Choices';
import { SwitchRow } from '@/components/ui/SwitchRow';
import { TYPE } from '@/components/ui/tokens';
import type { OneAtATime } from '@/components/ui/useOneAtATime';
import { PREPARATION } from '@/lib/guides/difficulty';
import type { FormErrors } from '@/lib/guides/forms';
import { priceExample, type ProgramDraft } from '@/lib/guides/programForm';
import type { ProgramTerms } from '@/lib/guides/records';

import { Field } from '../kit/Field';
import { Fold } from '../kit/Fold';
import { Photos } from '../kit/Photos';
import { TextCard } from '../kit/TextCard';

/**
 * The keys are the values stored in `price_unit` and `price_period`, and the texts are what the
 * choices show for them.
 */
const UNITS = { person: 'За человека', group: 'За всю группу' } as const;
const PERIODS = { day: 'За день', trip: 'За всю поездку' } as const;

interface ProgramFieldsProps {
  /**
   * It has two layers: `form` holds the terms themselves, while `price`, `days` and `max` lie
   * beside it as typed text.
   */
  draft: ProgramDraft;
  /** Changes the latest draft: a photo arrives when more has been typed. */
  onChange: (change: (latest: ProgramDraft) => ProgramDraft) => void;
  /**
   * Keyed by field name. The text and number fields read their entry; the choices, switches and
   * photos are given none.
   */
  errors: FormErrors;
  disabled: boolean;
  /**
   * Belongs to the parent and serves as the lock of `Photos`, so the parent can see from it that a
   * photo is still on its way.
   */
  addingPhoto: OneAtATime;
}

/**
 * The names in `form` that a plain text field may edit. `text` uses them both to read and to
 * write, so a name must be the same as its key in the terms.
 */
type TextName =
  | 'title'
  | 'description'
  | 'included'
  | 'excluded'
  | 'cancellation'
  | 'pace'
  | 'terrain'
  | 'distance_km'
  | 'requirements';

/** All that riders read about a route before they ask for it. */
export function ProgramFields({
  draft,
  onChange,
  errors,
  disabled,
  addingPhoto,
}: ProgramFieldsProps) {
  const { form } = draft;
  // Keys come in the order in which the errors were added, so that order decides which field gets
  // the focus. With errors for `title` and then `price`, `first` is `title`; with none it is
  // undefined and no field matches.
  const [first] = Object.keys(errors);
  // Merges into the latest form and not into the one on screen. If a title is typed while a photo
  // uploads, the photo's change replaces only `photos` and the new title stays. Spreading the
  // `draft` of this render instead would bring the old title back.
  const set = (change: Partial<ProgramTerms>) =>
    onChange((latest) => ({ ...latest, form: { ...latest.form, ...change } }));
  const state = (name: string) => ({
    error: errors[name],
    focusOnError: first === name,
    disabled,
  });
  // Terms that were never filled in may be missing, and the empty string keeps the field
  // controlled from the start.
  const text = (name: TextName) => ({
    value: form[name] ?? '',
    onChange: (value: string) => set({ [name]: value }),
    ...state(name),
  });
  // Writes beside `form`, not into it, and keeps the text as typed. A half-written number such as
  // "12," therefore stays in the field instead of being parsed on each key.
  const number = (name: 'price' | 'days' | 'max') => ({
    value: draft[name],
    onChange: (value: string) => onChange((latest) => ({ ...latest, [name]: value })),
    ...state(name),
  });
  // The caption under the price stands outside the fold, so the unit and period can be read
  // without opening the settings.
  return (
    <>
      <TextCard title="Маршрут и участники">
        <Field label="Название маршрута" max={100} {...text('title')} />
        <Field label="Описание маршрута" multiline {...text('description')} />
        <Choices
          title="Подготовка участников"
          options={PREPARATION}
          value={form.difficulty}
          disabled={disabled}
          onChange={(difficulty) => set({ difficulty })}
        />
        <Field label="Длительность, дней" number="whole" max={2} {...number('days')} />
        <Field label="Максимум человек" number="whole" max={2} {...number('max')} />
        <Fold title="Темп, рельеф и экипировка" closeTitle="Свернуть детали маршрута">
          <Field label="Темп" max={1000} {...text('pace')} />
          <Field label="Рельеф" max={1000} {...text('terrain')} />
          <Field label="Дистанция, км" max={1000} {...text('distance_km')} />
          <Field label="Требования и экипировка" max={1000} {...text('requirements')} />
        </Fold>
      </TextCard>
      <TextCard title="Стоимость">
        <Field label="Стоимость, ₽" number="decimal" max={12} {...number('price')} />
        <Text style={TYPE.caption}>
          {UNITS[form.price_unit]} · {form.price_period === 'trip' ? 'за весь маршрут' : 'за день'}
          {form.price_from ? ' · цена «от»' : ''}
        </Text>
        <Fold title="Изменить единицу цены" closeTitle="Свернуть настройки цены">
          <Choices
            title="За кого"
            options={UNITS}
            value={form.price_unit}
            disabled={disabled}
            onChange={(unit) => set({ price_unit: unit })}
          />
          <Choices
            title="Период оплаты"
            options={PERIODS}
            value={form.price_period}
            disabled={disabled}
            onChange={(period) => set({ price_period: period })}
          />
          <Text style={TYPE.caption}>{priceExample(draft)}</Text>
          <SwitchRow
            title="Цена «от»"
            value={form.price_from}
            disabled={disabled}
            onChange={(from) => set({ price_from: from })}
          />
        </Fold>
      </TextCard>
      <TextCard title="Услуги и условия">
        <Field label="Что входит в цену" multiline max={2000} {...text('included')} />
        <Field label="Доплаты и что не включено" multiline max={2000} {...text('excluded')} />
        <Field label="Условия отмены и переноса" multiline max={2000} {...text('cancellation')} />
        <SwitchRow
          title="Есть аренда мотоциклов"
          value={form.rental}
          disabled={disabled}
          onChange={(rental) => set({ rental })}
        />
      </TextCard>
      <TextCard title="Фотографии">
        <Photos
          paths={form.photos}
          onChange={(photos) => set({ photos })}
          adding={addingPhoto}
          disabled={disabled}
        />
      </TextCard>
    </>
  );
}
