/** A rider who is chosen for an invitation. */
export interface ClubPerson {
  id: string;
  name: string;
  avatar_url?: string | null;
  /** The club among whose members the rider was chosen; none for a friend. */
  club_id?: string;
}

export const MOST_CLUB_PEOPLE = 100;

/** Adds those who aren't chosen yet. Fails, and adds nobody, when that would be too many. */
export function mergeClubPeople(
  chosen: readonly ClubPerson[],
  added: readonly ClubPerson[],
): ClubPerson[] {
  const people = new Map(chosen.map((person) => [person.id, person]));
  for (const person of added) {
    if (!people.has(person.id)) people.set(person.id, person);
  }
  if (people.size > MOST_CLUB_PEOPLE) {
    throw new Error('Можно пригласить до 100 человек. Выберите участников отдельно.');
  }
  return [...people.values()];
}
