/*
 * Shows riders who can see their participation and lets them edit their transport, become visible
 * or leave. The component keeps no state: ask puts the question, act runs the change with a text
 * for its failure, and both come from the caller. Optional callbacks decide which actions are
 * offered at all.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

export interface SelfParticipation {
  /** Who sees that the rider goes; null while nobody knows. */
  visibility: 'public' | 'private' | null;
  onLeave: () => Promise<void>;
  onMakePublic?: () => Promise<void>;
}

interface OwnParticipationProps {
  participation: SelfParticipation;
  isAuthor: boolean;
  /**
   * Changes the wording only; leaving a past event calls the same onLeave.
   */
  isPast: boolean;
  /**
   * Picks the title of the transport action. Whether the action is there depends on
   * onEditTransport alone, and busy doesn't lock it.
   */
  hasTransport: boolean;
  busy: boolean;
  onEditTransport?: () => void;
  /**
   * Takes a function and not a running promise, so nothing starts before the caller decides to run
   * it.
   */
  act: (action: () => Promise<void>, failureText: string) => void;
  /**
   * Four texts in a row: the title, the explanation, the label for staying and the label for
   * going. The compiler wouldn't notice if two were swapped.
   */
  ask: (title: string, text: string, stay: string, go: string, onConfirm: () => void) => void;
}

/**
 * Has no text for null; the component then says that the visibility couldn't be checked.
 */
const VISIBILITY = {
  public: 'Ваше имя видно всем, кому доступен выезд.',
  private: 'Ваше участие видно только компании выезда.',
};

/** The rider's own place in the company: who sees it, the way there, and leaving. */
export function OwnParticipation(props: OwnParticipationProps) {
  const { participation, isAuthor, isPast, hasTransport, busy, onEditTransport, act, ask } = props;
  const { visibility, onLeave, onMakePublic } = participation;
  // Two separate choices make the question: isPast picks the title and the confirming label,
  // isAuthor the explanation. An author is told that they stay the organiser and that the event
  // isn't cancelled. onLeave runs only once the question is confirmed.
  const leave = () =>
    ask(
      isPast ? 'Убрать из моих планов?' : 'Отменить участие?',
      isAuthor
        ? 'Вы останетесь организатором. Сам выезд не будет отменён.'
        : 'Вы покинете состав участников. Доступ к чату и точке встречи закроется, личная GPS-запись сохранится.',
      'Остаться',
      isPast ? 'Убрать из планов' : 'Не поеду',
      () => act(onLeave, 'Не удалось подтвердить выход. Обновите список перед повтором.'),
    );
  return (
    <View style={sheet.menu}>
      {onEditTransport ? (
        <Action
          title={hasTransport ? 'Изменить перевозку' : 'Указать перевозку'}
          onPress={onEditTransport}
        />
      ) : null}
      <Text style={TYPE.body}>
        {visibility
          ? VISIBILITY[visibility]
          : 'Не удалось проверить видимость участия. Обновите данные.'}
      </Text>
      {onMakePublic ? (
        <Action
          title="Показать меня в списке «Кто едет»"
          disabled={busy}
          onPress={() => act(onMakePublic, 'Не удалось изменить видимость участия.')}
        />
      ) : null}
      <Button
        title={isPast ? 'Убрать из моих планов' : 'Не поеду'}
        kind="danger"
        disabled={busy}
        onPress={leave}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  menu: {
    gap: SPACE.s,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
});
