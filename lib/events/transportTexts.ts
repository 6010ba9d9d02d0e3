/*
 * Words an offer or a need of transport for a list, for a badge and for the passenger seats, by
 * the mode of the row.
 */
import type { TransportRow } from './eventCompany';

type Transport = Pick<TransportRow, 'mode' | 'bike_spaces' | 'passenger_spaces'>;

const motorcycles = (count: number) => `${count} ${count === 1 ? 'мотоцикл' : 'мотоцикла'}`;

/** For a list of people; empty for those who say nothing. */
export function transportLine({ mode, bike_spaces: bikes }: Transport): string {
  if (mode === 'offer') return `Может взять ${motorcycles(bikes)}`;
  return mode === 'need' ? 'Нужно перевезти мотоцикл' : '';
}

/** As short as a badge. */
export function transportBadge({ mode, bike_spaces: bikes }: Transport): string {
  // Has no empty answer, unlike the line for a list: whatever isn't an offer reads as a need.
  return mode === 'offer' ? `Возьмёт ${motorcycles(bikes)}` : 'Нужна перевозка';
}

export function passengerSeats({ mode, passenger_spaces: seats }: Transport): string {
  // The same number means free seats in an offer and wanted seats otherwise.
  const label = mode === 'offer' ? 'Свободных пассажирских мест' : 'Нужно пассажирских мест';
  return `${label}: ${seats}`;
}
