/*
 * Turns the details of a listing into a table of labels and values, and draws nothing when no row
 * is left.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Section } from '@/components/ui/Section';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/**
 * Decides both the wording and what is shown at all: a detail whose key is not here, such as
 * condition or pricing, gets no row. A new field of the form needs an entry here to appear on the
 * listing's page.
 */
const LABELS = new Map([
  ['brand', 'Марка'],
  ['model', 'Модель'],
  ['year', 'Год выпуска'],
  ['hours', 'Моточасы'],
  ['mileage', 'Пробег, км'],
  ['itemType', 'Тип товара'],
  ['manufacturer', 'Производитель'],
  ['size', 'Размер'],
  ['partNumber', 'Артикул'],
  ['fitment', 'Совместимость'],
  ['workplace', 'Формат работы'],
  ['specialization', 'Специализация'],
]);

/** What the seller filled in beside the description. */
export function ListingCharacteristics({ details = {} }: { details?: Record<string, string> }) {
  // Rows keep the order of the details object, not that of LABELS. With condition, year "2019" and
  // a size of blanks, just the year is left. Values under a known key must be strings, as trim is
  // called on them.
  const rows = Object.entries(details).filter(([key, value]) => LABELS.has(key) && value.trim());
  if (rows.length === 0) return null;
  return (
    <Section title="Характеристики">
      <View>
        {rows.map(([key, value]) => (
          <View key={key} style={sheet.row}>
            <Text style={sheet.label}>{LABELS.get(key)}</Text>
            <Text style={sheet.value}>{value}</Text>
          </View>
        ))}
      </View>
    </Section>
  );
}

const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: SPACE.m,
    paddingVertical: SPACE.m,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  label: { ...TYPE.body, flex: 1, color: COLORS.textSecondary },
  value: { ...TYPE.body, flex: 1 },
});
