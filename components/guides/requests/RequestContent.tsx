/*
 * Shows a request with its offer and the actions open to the viewer, whose side follows from
 * comparing account with guide_id. A ticking clock decides whether the offer has expired, and that
 * changes the title, the cards and the buttons. Accepting, closing, new dates and the guide's
 * answer go through one shared command, so a running command disables them together. The done
 * callback given to that command folds the forms and refreshes the request.
 */
import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { TYPE } from '@/components/ui/tokens';
import { calendarDate } from '@/lib/guides/dates';
import type { GuideRequest } from '@/lib/guides/records';
import { isOfferExpired, isOpenRequest, isOtherDay, offeredDay } from '@/lib/guides/requestState';
import { showAlert } from '@/lib/platform/alerts';
import { serverTime } from '@/lib/time/serverTime';
import { useNow } from '@/lib/time/useNow';
import { useWritten } from '@/lib/writing/useEditor';

import { labels } from '../kit/labels';
import { TextCard } from '../kit/TextCard';
import { useCommand } from '../kit/useCommand';
import { GuideAnswer } from './GuideAnswer';
import { NewDates } from './NewDates';
import { OfferCard, RequestCard } from './RequestCards';

interface RequestContentProps {
  account: string;
  request: GuideRequest;
  refresh: () => Promise<void>;
}

/**
 * The order of checks matters: isExpired comes from the clock, so it is tested before the status,
 * which may still be 'offered'. After that, 'requested' and 'offered' are worded for each side,
 * and other statuses take their common label.
 */
function titleOf(request: GuideRequest, isGuide: boolean, isExpired: boolean): string {
  if (isExpired) return 'Срок предложения истёк';
  if (request.status === 'requested') {
    return isGuide ? 'Новый запрос на поездку' : 'Ждём ответа гида';
  }
  // Below this line the status is 'offered'. A changed day is pointed out to the rider alone,
  // since the guide is the one who proposed it.
  if (request.status !== 'offered') return labels[request.status];
  if (isGuide) return 'Ждём согласия участника';
  return isOtherDay(request) ? 'Гид предлагает другую дату' : 'Гид подтвердил доступность';
}

/** A request as both sides see it, with what each of them can do next. */
export function RequestContent({ account, request, refresh }: RequestContentProps) {
  const router = useRouter();
  const [isAnswering, setAnswering] = useWritten('answering', () => false);
  // An answer that follows one that was sent begins with what the request says by then.
  const [sent, setSent] = useWritten('sent', () => 0);
  const [isChangingDates, setChangingDates] = useWritten('changing dates', () => false);
  const { id, revision, status, offer, event_id: trip } = request;
  // Moves the count on as well as folding the forms: GuideAnswer's name goes from "answer 0" to
  // "answer 1", so the next answer doesn't pick up the text of the last. Returning the promise of
  // refresh lets the caller wait for the new data.
  const done = () => {
    setAnswering(false);
    setChangingDates(false);
    // Counts from the current value, since this may run long after the render that created it.
    setSent((count) => count + 1);
    return refresh();
  };
  const command = useCommand(account, `request:${id}`, done, { refresh });
  const isGuide = account === request.guide_id;
  // A standing offer can run out while it is on screen, so the clock ticks each second then; in
  // other states a daily tick is enough.
  const now = useNow(status === 'offered' ? 'second' : 'day');
  const isOpen = isOpenRequest(request);
  const isExpired = isOfferExpired(request, now);
  // The other party's profile. Without one the message button is left out.
  const peer = isGuide ? request.profile_id : request.guide_id;

  const accept = () => {
    // Checked again at the press: the time of the last render may be a second old, and an offer
    // that ran out since then must not be accepted.
    if (isOfferExpired(request, serverTime())) return;
    void command.run('offer_accept', id, {}, revision);
  };
  const close = () =>
    showAlert(
      'Закрыть запрос?',
      'Предложение больше нельзя будет принять. Позже можно отправить новый запрос гиду.',
      [
        { text: 'Продолжить обсуждение', style: 'cancel' },
        {
          text: 'Закрыть запрос',
          style: 'destructive',
          // The revision is the one on screen when the dialog opened, not one that arrived while
          // it was showing.
          onPress: () => void command.run('request_close', id, {}, revision),
        },
      ],
    );
  // Accepting is disabled while the rider has the new dates open, so one screen can't both agree
  // to a day and ask for another. The guide's form is shown for an open request even after expiry,
  // as long as isOpenRequest still holds, because new terms are the way on from there.
  return (
    <>
      <Text accessibilityRole="header" accessibilityLiveRegion="polite" style={TYPE.screen}>
        {titleOf(request, isGuide, isExpired)}
      </Text>
      <RequestCard request={request} isGuide={isGuide} />
      {isExpired ? (
        <TextCard
          title="Нужны новые условия"
          text={
            isGuide
              ? 'Участник уже не может принять это предложение. Уточните даты и отправьте новое.'
              : 'Принять прежнее предложение уже нельзя. Попросите гида обновить даты, стоимость и срок принятия.'
          }
        />
      ) : null}
      {offer ? <OfferCard request={request} offer={offer} isExpired={isExpired} /> : null}
      {command.controls}
      {!isGuide && status === 'offered' && !isExpired ? (
        <Button
          title={`Подтвердить поездку · ${calendarDate(offeredDay(request))}`}
          disabled={command.disabled || !offer || isChangingDates}
          onPress={accept}
        />
      ) : null}
      {!isGuide && isOpen ? (
        <>
          <Button
            title={isChangingDates ? 'Оставить прежние даты' : 'Предложить другие даты'}
            icon="calendar"
            kind="secondary"
            expanded={isChangingDates}
            disabled={command.disabled}
            onPress={() => setChangingDates(!isChangingDates)}
          />
          {isChangingDates ? <NewDates request={request} command={command} /> : null}
        </>
      ) : null}
      {trip ? (
        <Button
          title="Открыть согласованную поездку"
          onPress={() => router.push(`/guides/trip/${trip}`)}
        />
      ) : null}
      {isGuide && isOpen ? (
        <>
          {isAnswering ? (
            <Action
              title="Свернуть ответ"
              disabled={command.disabled}
              onPress={() => setAnswering(false)}
            />
          ) : (
            <Button
              title={status === 'requested' ? 'Ответить на запрос' : 'Изменить предложение'}
              disabled={command.disabled}
              onPress={() => setAnswering(true)}
            />
          )}
          {isAnswering ? (
            <GuideAnswer name={`answer ${sent}`} request={request} command={command} />
          ) : null}
        </>
      ) : null}
      {peer ? (
        <Button
          title={isGuide ? 'Написать участнику' : 'Написать гиду'}
          icon="messages"
          kind="secondary"
          onPress={() => router.push({ pathname: '/messages/new', params: { peer } })}
        />
      ) : null}
      {isOpen ? (
        <Button title="Закрыть запрос" kind="danger" disabled={command.disabled} onPress={close} />
      ) : null}
    </>
  );
}
