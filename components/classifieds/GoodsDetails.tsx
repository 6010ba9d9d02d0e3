/*
 * Draws the form fields for goods, some shared and some picked by category. Description and
 * condition come first, then brand and model for motorcycles, then the text fields that FIELDS
 * lists for the category. The component keeps no state: values come from the listing, and edits go
 * back through change for parts of the listing or changeDetail for a single detail.
 */
import { MotorcycleFields } from '@/components/garage/MotorcycleFields';
import { TextField } from '@/components/ui/TextField';
import { CONDITIONS, type Listing, type ListingErrors } from '@/lib/classifieds/listing';

import { Options } from './Options';

interface GoodsDetailsProps {
  listing: Listing;
  change: (patch: Partial<Listing>) => void;
  /**
   * Sets one detail by its key. Details are strings, numbers such as the year included.
   */
  changeDetail: (key: string, value: string) => void;
  errors: ListingErrors;
}

interface DetailField {
  key: string;
  label: string;
  maxLength: number;
  /** Anything but digits is dropped while typing. */
  digits?: true;
}

/**
 * The keys are those under which the values are stored in details, so renaming one would lose
 * sight of what was filled in before.
 */
const MOTORCYCLE: DetailField[] = [
  { key: 'year', label: 'Год выпуска', maxLength: 4, digits: true },
  { key: 'hours', label: 'Моточасы', maxLength: 7, digits: true },
  { key: 'mileage', label: 'Пробег, км', maxLength: 7, digits: true },
];
const ANYTHING: DetailField[] = [
  { key: 'itemType', label: 'Тип товара', maxLength: 70 },
  { key: 'manufacturer', label: 'Производитель', maxLength: 70 },
];
/**
 * Looked up by the category's exact text. A category that is not here, or none yet, falls back to
 * ANYTHING.
 */
const FIELDS: Record<string, DetailField[]> = {
  Мотоциклы: MOTORCYCLE,
  Экипировка: [...ANYTHING, { key: 'size', label: 'Размер', maxLength: 50 }],
  Запчасти: [
    ...ANYTHING,
    { key: 'partNumber', label: 'Артикул', maxLength: 70 },
    { key: 'fitment', label: 'Совместимость', maxLength: 300 },
  ],
};

/** What a buyer wants to know of goods, by their category. */
export function GoodsDetails({ listing, change, changeDetail, errors }: GoodsDetailsProps) {
  // A listing without details starts from an empty object, so the fields show empty strings. Brand
  // and model arrive together and go out as one patch that copies the other details, so year or
  // condition is kept. Fields marked digits are stripped before they are stored: "12 500" becomes
  // "12500".
  const { category, description, details = {} } = listing;
  return (
    <>
      <TextField
        label="Описание"
        multiline
        maxLength={3000}
        placeholder="Состояние, комплектность и другие детали"
        value={description}
        error={errors.description}
        onChangeText={(text) => change({ description: text })}
      />
      <Options
        label="Состояние товара"
        choices={CONDITIONS}
        selected={details.condition}
        choose={(condition) => changeDetail('condition', condition)}
      />
      {category === 'Мотоциклы' ? (
        <MotorcycleFields
          mode="listing"
          value={{ brand: details.brand ?? '', model: details.model ?? '', engineCc: '' }}
          onChange={({ brand, model }) => change({ details: { ...details, brand, model } })}
        />
      ) : null}
      {(FIELDS[category] ?? ANYTHING).map(({ key, label, maxLength, digits }) => (
        <TextField
          key={key}
          label={label}
          maxLength={maxLength}
          keyboardType={digits ? 'number-pad' : 'default'}
          value={details[key] ?? ''}
          error={key === 'year' ? errors.year : undefined}
          onChangeText={(text) => changeDetail(key, digits ? text.replace(/\D/g, '') : text)}
        />
      ))}
    </>
  );
}
