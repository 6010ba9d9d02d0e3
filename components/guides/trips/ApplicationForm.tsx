/*
 * Collects a rider's application for a trip: party size, rentals and a note, kept as text and
 * turned into numbers when needed. The places and the price are worked out from that text at each
 * render, so errors and the button's title follow the typing. Sending reads the numbers once more
 * and hands them to the command, which also receives what fails to parse. The parent owns isOpen,
 * while the text is held outside the folded part and survives folding.
 */
import { Text } from 'react-native';

import { Button } from '@/components/ui/Button';
import { TYPE } from '@/components/ui/tokens';
import { bookingPlaces, partyNumber, rubles, totalPrice } from '@/lib/guides/pricing';
import type { GuideTrip } from '@/lib/guides/records';
import { placesText } from '@/lib/guides/tripRules';
import { useWritten } from '@/lib/writing/useEditor';

import { Field } from '../kit/Field';
import { TextCard } from '../kit/TextCard';
import type { CommandControl } from '../kit/useCommand';
import { useUnsaved } from '../kit/useUnsaved';
import { Terms } from '../programs/Terms';

interface ApplicationFormProps {
  trip: GuideTrip;
  command: CommandControl;
  isOpen: boolean;
  onToggle: () => void;
}

/** A rider asks for places, also for friends who don't use the app. */
export function ApplicationForm({ trip, command, isOpen, onToggle }: ApplicationFormProps) {
  const { terms, capacity, used, applications } = trip;
  // Who applies again, after an application has ended, begins anew.
  const [{ party, rentals, note }, write, isWritten] = useWritten(
    `application ${applications.length}`,
    () => ({
      party: '1',
      rentals: '0',
      note: '',
    }),
  );
  useUnsaved(isWritten, command, 'Неотправленная заявка будет потеряна.');
  // Returns a handler for one field, as in set('party'). It builds on the latest written values,
  // so the other two fields are kept.
  const set = (name: 'party' | 'rentals' | 'note') => (text: string) =>
    write((written) => ({ ...written, [name]: text }));
  // Takes the places already used as well as the capacity, so it judges what is still free.
  const places = bookingPlaces(party, capacity, used);

  const send = () => {
    try {
      const { count, error } = places;
      // The button is disabled for an error but not for a missing count, so a press without a
      // count ends here and goes to command.fail.
      if (error || !count) throw new Error(error);
      // Typed rentals count only if the terms offer them; otherwise 0 is sent. They are read
      // against the party's own count: a party of 3 passes 3 as the limit and 0 as the lowest.
      const application = {
        party_size: count,
        rentals: terms.rental ? partyNumber(rentals, count, 0) : 0,
        note,
      };
      void command.run('apply', trip.event_id, application, trip.revision);
    } catch (reason) {
      // Serves the parsing above. The promise of run isn't awaited, so a later rejection doesn't
      // arrive here.
      command.fail(reason);
    }
  };
  // The terms stay above the send button because the text beside it says that sending accepts the
  // conditions "above".
  return (
    <>
      <Button
        title={isOpen ? 'Свернуть заявку' : 'Записать себя или компанию'}
        kind={isOpen ? 'secondary' : 'primary'}
        expanded={isOpen}
        onPress={onToggle}
      />
      {isOpen ? (
        <>
          <TextCard title="Маршрут и условия до отправки заявки">
            <Terms inCard data={terms} header={false} />
          </TextCard>
          <TextCard title="Ваша компания">
            <Field
              label="Всего человек, включая вас"
              number="whole"
              max={2}
              value={party}
              onChange={set('party')}
              error={places.error}
            />
            <Text style={TYPE.caption}>
              Остальным аккаунты не нужны. Вы отвечаете за заявку всей компании.
            </Text>
            {terms.rental ? (
              <Field
                label="Нужно мотоциклов в аренду"
                number="whole"
                max={2}
                value={rentals}
                onChange={set('rentals')}
              />
            ) : null}
            <Field
              label="Опыт, пожелания и вопросы гиду"
              multiline
              max={2000}
              value={note}
              onChange={set('note')}
            />
            <Text style={TYPE.strong}>За всю компанию и поездку: {companyPrice(trip, party)}</Text>
            <Text style={TYPE.caption}>
              Отправляя заявку, вы принимаете маршрут и условия отмены выше. Состав и стоимость
              фиксируются в заявке. Места займутся после подтверждения гида. Доплаты перечислены
              выше. Заявки сверх свободных мест не принимаются.
            </Text>
            <Button
              title={
                places.count
                  ? `Отправить заявку на ${placesText(places.count)}`
                  : 'Укажите число мест'
              }
              disabled={command.disabled || !!places.error}
              onPress={send}
            />
          </TextCard>
        </>
      ) : null}
    </>
  );
}

/**
 * Measures the party against the whole capacity, not the free places. With capacity 10, 8 used and
 * a party of 3, it still reads 3 against 10 and prices it, while bookingPlaces also weighs the 8.
 */
function companyPrice({ terms, capacity }: GuideTrip, party: string): string {
  try {
    return rubles(totalPrice(terms, partyNumber(party, capacity)));
  } catch {
    // Reached while the party field is empty or unreadable, so the card keeps rendering.
    return 'Укажите число участников';
  }
}
