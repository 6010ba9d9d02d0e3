const plain = (text: string) => text.trim().toLocaleLowerCase('ru-RU');

/** Whether one of the names holds what was typed; nothing typed finds everybody. */
export function findsName(typed: string, ...names: (string | undefined)[]): boolean {
  return names.some((name) => plain(name ?? '').includes(plain(typed)));
}
