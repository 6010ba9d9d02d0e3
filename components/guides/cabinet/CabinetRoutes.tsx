/*
 * Lists the guide's routes with price and status, and leads to the editor for a new or an existing
 * one. A block reason turns off adding and hides the starter card, but existing routes can still
 * be opened.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { priceLabel } from '@/lib/guides/pricing';
import type { GuideProgram } from '@/lib/guides/records';

import { CardButton } from '../kit/CardButton';
import { TextCard } from '../kit/TextCard';
import { AddAction, AddHeading, BlockCard, type CabinetProps } from './parts';

/**
 * The order of the tests decides: a route both suspended and unpublished is reported as hidden by
 * the administrator. The guide's own visibility matters just for a route that passes both tests.
 */
function statusOf({ suspended, published }: GuideProgram, isVisible: boolean): string {
  if (suspended) return 'Скрыт администратором';
  if (!published) return 'Скрыт из каталога';
  return isVisible ? 'Опубликован' : 'Недоступен участникам: анкета не видна в каталоге';
}

/** The guide's price list. */
export function CabinetRoutes({ cabinet }: CabinetProps) {
  const router = useRouter();
  const { programs, blockReason, isVisible } = cabinet;
  // Zero is left out of the heading, so an empty list reads without a number.
  const count = programs.length;
  return (
    <>
      <AddHeading title={`Маршруты${count > 0 ? ` · ${count}` : ''}`}>
        <AddAction
          title="Добавить"
          label="Добавить маршрут и стоимость"
          disabled={!!blockReason}
          onPress={() => router.push('/guides/manage/program/new')}
        />
      </AddHeading>
      <BlockCard cabinet={cabinet} />
      {count === 0 && !blockReason ? (
        <TextCard
          title="Добавьте первый маршрут"
          text="Укажите маршрут, цену и что в неё входит. Участники смогут выбрать его и предложить даты."
        />
      ) : null}
      {programs.map((program) => (
        <CardButton
          key={program.id}
          title={program.data.title}
          onPress={() => router.push(`/guides/manage/program/${program.id}`)}
        >
          <Text style={TYPE.strong}>{priceLabel(program.data)}</Text>
          <Text style={TYPE.caption}>{statusOf(program, isVisible)}</Text>
          <Text style={sheet.link}>Изменить цену и условия ›</Text>
        </CardButton>
      ))}
    </>
  );
}

/**
 * Styles plain text that looks like a link; the press is handled by the whole card around it.
 */
const sheet = StyleSheet.create({ link: { ...TYPE.strong, color: COLORS.accent } });
