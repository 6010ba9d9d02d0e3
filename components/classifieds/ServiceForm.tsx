/*
 * Walks through a service listing in three steps: its description and photos, its price and place,
 * and a preview. The form holds no state: values come from `listing`, edits go out through
 * `change` or `changeDetail`, and the caller decides the step. `anchor` wraps the fields the
 * caller may need to scroll to, such as one with an error. How the price is given decides whether
 * the price fields are shown at all.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { Choices } from '@/components/ui/Choices';
import { Disclosure } from '@/components/ui/Disclosure';
import { TextField } from '@/components/ui/TextField';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { SERVICE_CATEGORIES, type ListingField } from '@/lib/classifieds/listing';
import type { EditorStep } from '@/lib/classifieds/listingEditor';

import { CityField, PriceField, type ListingFieldProps } from './ListingFields';
import { Options } from './Options';
import { ServicePreview } from './ServicePreview';

/**
 * Indexed by `step`, which counts from 0, while the caption shows `step + 1`; the order must match
 * the branches in `ServiceForm`.
 */
const TITLES = ['Об услуге', 'Цена и место', 'Предпросмотр услуги'] as const;
/**
 * The text itself is stored in `details.workplace`. Rewording one would leave listings saved with
 * the old text without a selected choice.
 */
const WORKPLACES = ['В мастерской', 'С выездом', 'Мастерская и выезд'];
/**
 * The keys are stored in `details.pricing` and the texts are only shown, so these labels can be
 * reworded without touching saved listings.
 */
const PRICING = {
  fixed: 'Фиксированная',
  from: 'От указанной суммы',
  diagnosis: 'После диагностики',
};
type Pricing = keyof typeof PRICING;

interface ServiceFormProps extends ListingFieldProps {
  step: EditorStep;
  /**
   * Sets one key inside `details`, whereas `change` takes a patch of the listing's own fields.
   */
  changeDetail: (key: string, value: string) => void;
  /** Marks where a field stands, to scroll there. */
  anchor: (field: ListingField, children: ReactNode) => ReactNode;
  /**
   * Built by the caller and placed in the first step only, inside the optional disclosure.
   */
  photoFields: ReactNode;
}

/** A service, told in three steps. */
export function ServiceForm({ step, ...props }: ServiceFormProps) {
  return (
    <>
      <View style={{ gap: SPACE.xs }}>
        <Text style={TYPE.caption}>Шаг {step + 1} из 3</Text>
        <Text accessibilityRole="header" style={TYPE.section}>
          {TITLES[step]}
        </Text>
      </View>
      {step === 0 ? (
        <AboutService {...props} />
      ) : step === 1 ? (
        <PriceAndPlace {...props} />
      ) : (
        <ServicePreview listing={props.listing} />
      )}
    </>
  );
}

type StepProps = Omit<ServiceFormProps, 'step'>;

function AboutService({ listing, errors, change, changeDetail, anchor, photoFields }: StepProps) {
  const { category, title, description, details, photos } = listing;
  return (
    <>
      {anchor(
        'category',
        <Options
          label="Направление услуги"
          choices={SERVICE_CATEGORIES}
          selected={category}
          choose={(next) => change({ category: next })}
          error={errors.category}
        />,
      )}
      {anchor(
        'title',
        <TextField
          label="Название услуги"
          maxLength={140}
          placeholder="Например, обслуживание подвески WP"
          value={title}
          error={errors.title}
          onChangeText={(text) => change({ title: text })}
        />,
      )}
      {anchor(
        'description',
        <TextField
          label="Описание услуги"
          multiline
          maxLength={3000}
          placeholder="Что входит в работу и что оплачивается отдельно?"
          value={description}
          error={errors.description}
          onChangeText={(text) => change({ description: text })}
        />,
      )}
      <TextField
        label="Специализация (необязательно)"
        maxLength={300}
        placeholder="Марки и тип техники"
        value={details?.specialization ?? ''}
        onChangeText={(text) => changeDetail('specialization', text)}
      />
      <Disclosure
        title="Добавить фотографии к услуге"
        summary={
          photos.length > 0 ? `Выбрано фото: ${photos.length}` : 'Необязательно · примеры работ'
        }
      >
        {photoFields}
      </Disclosure>
    </>
  );
}

function PriceAndPlace({ listing, errors, change, changeDetail, anchor }: StepProps) {
  const { details, price, priceUnit, publishedAt } = listing;
  // A null price means "after diagnosis" only for a listing that was published that way. In a new
  // one it just hasn't been filled in yet, so the form starts at 'fixed'.
  const isUnpriced = publishedAt !== null && price === null;
  // A stored choice comes first; the guess from the price serves listings that have none.
  const pricing = (details?.pricing ?? (isUnpriced ? 'diagnosis' : 'fixed')) as Pricing;
  // Writes the pricing and the price fields in one patch, so they can't disagree in between.
  // Choosing 'diagnosis' clears price and unit, as their fields then disappear. Going back
  // restores a default unit, because the old one was cleared, but the price has to be typed again.
  const choosePricing = (next: Pricing) =>
    change({
      details: { ...details, pricing: next },
      ...(next === 'diagnosis'
        ? { price: null, priceUnit: '' }
        : { priceUnit: priceUnit || 'за работу' }),
    });
  // What the city and price fields share, gathered once so both get the same listing, errors and
  // `change`.
  const fields = { listing, errors, change };
  return (
    <>
      {anchor('city', <CityField label="Город оказания услуги" {...fields} />)}
      <Options
        label="Формат работы"
        choices={WORKPLACES}
        selected={details?.workplace}
        choose={(next) => changeDetail('workplace', next)}
      />
      <View style={{ gap: SPACE.s }}>
        <Choices
          title="Как указать цену"
          options={PRICING}
          value={pricing}
          onChange={choosePricing}
        />
      </View>
      {pricing === 'diagnosis' ? null : (
        <>
          {anchor('price', <PriceField label="Стоимость, ₽" {...fields} />)}
          {anchor(
            'priceUnit',
            <TextField
              label="За что указана цена"
              maxLength={60}
              placeholder="За час, работу или деталь"
              value={priceUnit}
              error={errors.priceUnit}
              onChangeText={(text) => change({ priceUnit: text })}
            />,
          )}
        </>
      )}
    </>
  );
}
