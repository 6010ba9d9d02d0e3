/*
 * Lays out a route for reading: title and price, a line of key facts, the description, then the
 * details and conditions. Details that are empty are left out, while conditions are shown in any
 * case, because a rider should know that something wasn't stated. The same rows go through either
 * a card or a plain block, depending on where the terms stand.
 */
import { StyleSheet, Text, View } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { PREPARATION } from '@/lib/guides/difficulty';
import { priceLabel } from '@/lib/guides/pricing';
import type { ProgramTerms } from '@/lib/guides/records';

import { TextCard } from '../kit/TextCard';

interface TermsProps {
  data: ProgramTerms;
  /** Off where title and price already stand above. */
  header?: boolean;
  /** Stands in a card already, where further ones would only push the texts aside. */
  inCard?: boolean;
}

/** A route, what it costs and what that includes. */
export function Terms({ data, header = true, inCard = false }: TermsProps) {
  // Both take a `title` and a `text`, so the rows below don't care which one they get. Both are
  // also defined outside the render, which lets React keep what is mounted; a component made in
  // here would be remounted each time.
  const Part = inCard ? PlainPart : TextCard;
  // An empty text drops its row. The title is also the React key, so titles must differ within a
  // list.
  const route = [
    ['Темп', data.pace],
    ['Рельеф', data.terrain],
    ['Дистанция, км', data.distance_km],
    ['Требования к участникам', data.requirements],
  ] as const;
  // These rows never drop out: an empty text is replaced by a note to ask the guide before
  // applying.
  const conditions = [
    ['Включено в цену', data.included],
    ['Доплаты и не включено', data.excluded],
    ['Отмена и перенос', data.cancellation],
  ] as const;
  return (
    <>
      {header ? (
        <>
          <Text accessibilityRole="header" style={TYPE.screen}>
            {data.title}
          </Text>
          <Text style={sheet.price}>{priceLabel(data)}</Text>
        </>
      ) : null}
      <Text style={TYPE.caption}>
        {PREPARATION[data.difficulty]} · {data.days} дн. · до {data.max_party} человек
      </Text>
      <Text style={TYPE.body}>{data.description}</Text>
      {route.map(([title, text]) => (text ? <Part key={title} title={title} text={text} /> : null))}
      {conditions.map(([title, text]) => (
        <Part key={title} title={title} text={text || 'Не указаны. Уточните у гида до заявки.'} />
      ))}
      <Text style={TYPE.body}>
        {data.rental
          ? 'Есть аренда мотоциклов — условия и наличие уточните у гида.'
          : 'На своём мотоцикле.'}
      </Text>
      <Text style={TYPE.caption}>Оплата напрямую гиду. VELQ не принимает платежи.</Text>
    </>
  );
}

function PlainPart({ title, text }: { title: string; text: string }) {
  return (
    <View>
      <Text style={TYPE.strong}>{title}</Text>
      <Text style={TYPE.body}>{text}</Text>
    </View>
  );
}

/**
 * The colour comes after the spread, so it wins over one that `TYPE.section` may bring.
 */
const sheet = StyleSheet.create({ price: { ...TYPE.section, color: COLORS.accent } });
