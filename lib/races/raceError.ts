/** Fails unless the race calendar keeps its rules; `what` names the first one that is broken. */
export function checkRaces(holds: boolean, what: string): asserts holds {
  if (!holds) throw new Error(`Некорректный каталог гонок: ${what}.`);
}
