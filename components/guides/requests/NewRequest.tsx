/*
 * Lets a rider fill in and send a request for one route of a guide. The guide is loaded first, and
 * the route is looked up in it; without a route that is on offer, the page points to the guide's
 * price list instead. The draft lives in `NewRequest`, and `RequestFields` only shows it and
 * reports changes. Sending checks the draft, then hands the input to `useCommand`, which locks the
 * form meanwhile and leads to the new request once it is done.
 */
import { useRouter } from 'expo-router';
import { useContext, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { useLeadOn } from '@/components/header/useLeadOn';
import { Button } from '@/components/ui/Button';
import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { guideDetail } from '@/lib/guides/api';
import type { FormErrors as Errors } from '@/lib/guides/forms';
import { partyNumber, priceLabel, rubles, totalPrice } from '@/lib/guides/pricing';
import type { GuideProgram, ProgramTerms } from '@/lib/guides/records';
import { readRequest, type RequestDraft } from '@/lib/guides/requestForm';
import { useRemote } from '@/lib/guides/useRemote';
import { randomUuid } from '@/lib/platform/crypto';
import { useWritten } from '@/lib/writing/useEditor';

import { FormErrors } from '../fields/FormErrors';
import { RequestedDates } from '../fields/RequestedDates';
import { Feedback } from '../kit/Feedback';
import { Field } from '../kit/Field';
import { GuidePage, PageScroll } from '../kit/GuidePage';
import { TextCard } from '../kit/TextCard';
import { useCommand } from '../kit/useCommand';
import { useUnsaved } from '../kit/useUnsaved';

interface NewRequestProps {
  account: string;
  guideId: string;
  /**
   * May be missing, for a page opened without a route. Nothing matches then, and the send button
   * stays off.
   */
  programId?: string;
}

/** A rider offers days for a route of a guide. */
export function NewRequest({ account, guideId, programId }: NewRequestProps) {
  const router = useRouter();
  const leadOn = useLeadOn();
  const { data: guide, error, loading, refresh } = useRemote(() => guideDetail(guideId), [guideId]);
  // Made once and kept with what was written, so pressing the button again names the same request
  // and not a second one.
  const [requestId] = useWritten('new request', randomUuid);
  // Numbers are kept as typed text, and `readRequest` turns them into input. `rentals` starts at
  // "0" because its field is only shown for routes that offer rental.
  const [draft, setDraft, isWritten] = useWritten<RequestDraft>('request', () => ({
    party: '1',
    rentals: '0',
    dates: [''],
    note: '',
  }));
  const [errors, setErrors] = useState<Errors>({});
  // The scope names guide and route, so a command still waiting for one route doesn't lock the
  // form of another. For guide "g1" without a route it is `request-new:g1:any`. Replacing the page
  // keeps the sent form out of the way back.
  const command = useCommand(account, `request-new:${guideId}:${programId ?? 'any'}`, (result) =>
    leadOn(() => router.replace(`/guides/request/${result.id}`)),
  );
  // `command` is passed whole for its `isSent`: while the request is on its way, leaving the page
  // raises no question.
  useUnsaved(isWritten, command, 'Неотправленный запрос будет потерян.');
  // A route that was hidden or suspended after the link was opened is treated like no route at
  // all.
  const program = guide?.programs.find(
    ({ id, published, suspended }) => id === programId && published && !suspended,
  );

  const send = () => {
    if (!program) return;
    const { errors: found, input } = readRequest(draft, program);
    // Set on success as well, which takes away the marks of an earlier try.
    setErrors(found);
    // `input` decides, not the number of errors. Without it nothing is sent, and the message
    // beside the button points to the marked fields.
    if (input) void command.run('request_create', requestId, input);
    else command.setError('Проверьте отмеченные поля формы.');
  };
  // The loading state is split: the first load shows in `Feedback`, a later one in the page
  // itself, so a form that is already open stays in place while the guide is read anew.
  return (
    <GuidePage refresh={() => void refresh()} loading={loading && !!guide}>
      <Feedback loading={loading && !guide} error={error} retry={() => void refresh()} />
      {guide?.data ? (
        <>
          <Text accessibilityRole="header" style={TYPE.screen}>
            {program?.data.title ?? 'Выберите маршрут'}
          </Text>
          <Text style={TYPE.caption}>{guide.data.title}</Text>
          {program ? (
            <RequestFields
              program={program}
              draft={draft}
              onChange={setDraft}
              errors={errors}
              disabled={command.disabled}
            />
          ) : (
            <>
              <Text style={TYPE.body}>Откройте маршрут в прайсе гида, чтобы выбрать даты.</Text>
              <Button
                title="Маршруты и цены"
                icon="route"
                kind="secondary"
                onPress={() => router.push(`/guides/${guideId}`)}
              />
            </>
          )}
          <FormErrors errors={errors} />
          {command.controls}
          <Button
            title="Отправить запрос гиду"
            disabled={command.disabled || !program}
            onPress={send}
          />
        </>
      ) : null}
    </GuidePage>
  );
}

interface RequestFieldsProps {
  program: GuideProgram;
  draft: RequestDraft;
  onChange: (draft: RequestDraft) => void;
  errors: Errors;
  disabled: boolean;
}

function RequestFields({ program, draft, onChange, errors, disabled }: RequestFieldsProps) {
  const { data: terms } = program;
  // When the days are the first error, `first` is "dates" and none of the fields below takes the
  // focus; the effect scrolls to the days instead.
  const [first] = Object.keys(errors);
  const scrollTo = useContext(PageScroll);
  // An effect event reads the current `scrollTo` without being a dependency. The page therefore
  // scrolls only when `errors` changes, and not when the context gives a new function.
  const showDates = useEffectEvent(() => scrollTo(0));
  // The days stand first, far above the button.
  useEffect(() => {
    // Depends on the object and not on its text, so a second failed try that sets a new object
    // scrolls up again even if the message is the same.
    if (errors.dates) showDates();
  }, [errors]);
  // Covers the fields that hold a single text. The days are a list with their own component and
  // are wired separately.
  const field = (name: 'party' | 'rentals' | 'note') => ({
    value: draft[name],
    onChange: (value: string) => onChange({ ...draft, [name]: value }),
    error: errors[name],
    disabled,
    focusOnError: first === name,
  });
  return (
    <>
      <Text style={sheet.price}>{priceLabel(terms)}</Text>
      <RequestedDates
        dates={draft.dates}
        onChange={(dates) => onChange({ ...draft, dates })}
        error={errors.dates}
        disabled={disabled}
      />
      <Field
        label="Сколько вас, включая вас"
        hint={`Один человек может записать компанию до ${terms.max_party} участников.`}
        number="whole"
        max={2}
        {...field('party')}
      />
      {terms.rental ? (
        <Field
          label="Сколько нужно мотоциклов в аренду"
          number="whole"
          max={2}
          {...field('rentals')}
        />
      ) : null}
      <Estimate terms={terms} draft={draft} />
      <Field
        label="Комментарий · необязательно"
        hint="Например, ваш опыт и пожелания к поездке."
        multiline
        max={2000}
        {...field('note')}
      />
      <Text style={TYPE.caption}>
        Гид подтвердит доступность или предложит другую дату. Поездка появится после вашего
        согласия. Оплата напрямую гиду.
      </Text>
    </>
  );
}

/**
 * Runs while the rider is still typing, so a throw from any of these helpers only means that there
 * is no estimate yet. The card then disappears, and the real check comes on sending.
 */
function estimateFor(terms: ProgramTerms, party: string): string | null {
  try {
    return rubles(totalPrice(terms, partyNumber(party, terms.max_party)));
  } catch {
    return null;
  }
}

/** What the trip would cost by the price list, and what that includes. */
function Estimate({ terms, draft }: { terms: ProgramTerms; draft: RequestDraft }) {
  // Takes only the terms and the party, so rented motorcycles aren't part of the sum. That is why
  // the card adds a note about them when some are wanted.
  const total = estimateFor(terms, draft.party);
  if (total === null) return null;
  // With `price_from` both the heading and the sum say that it is a lower bound. The rental note
  // depends on a number above zero: "2" shows it, while "0", an empty field (0) and other text
  // (NaN) don't.
  return (
    <TextCard title={terms.price_from ? 'Ориентир за всю компанию' : 'Итого за всю компанию'}>
      <Text style={sheet.price}>
        {terms.price_from ? 'от ' : ''}
        {total}
      </Text>
      <Text style={TYPE.body}>Включено: {terms.included}</Text>
      {terms.excluded ? <Text style={TYPE.body}>Отдельно: {terms.excluded}</Text> : null}
      <Text style={TYPE.body}>Отмена: {terms.cancellation}</Text>
      {Number(draft.rentals) > 0 ? (
        <Text style={TYPE.caption}>Наличие и стоимость аренды гид уточнит в ответе.</Text>
      ) : null}
    </TextCard>
  );
}

const sheet = StyleSheet.create({ price: { ...TYPE.section, color: COLORS.accent } });
