/* What no phone sends, but anybody can: for each kind of value, others in its place. */

type Odd = (value: unknown) => unknown;

const ANYTHING: readonly Odd[] = [() => null, (value) => [value], (value) => ({ a: value })];
const ODD: Readonly<Record<string, readonly Odd[]>> = {
  string: [
    () => 7.5,
    () => 'infinity',
    () => 'Etc/GMT+20',
    () => '9999-12-30T12:00:00Z',
    () => '2025-06-30T23:59:60Z',
    () => 'б'.repeat(300_000),
  ],
  number: [() => -1, () => 2_000_000_000, () => 1e300, () => 'infinity', () => 'может быть'],
  boolean: [() => 1, () => 'может быть'],
  list: [(value) => [value, value], () => [null], () => ['']],
  object: [() => 'может быть'],
};

/** The record with one of its values, however deep, replaced in each way. */
export function oddRecords<Sent>(sent: Sent): Sent[] {
  if (typeof sent !== 'object' || sent === null) return [];
  return Object.entries(sent).flatMap(([key, value]: [string, unknown]) => {
    const put = (other: unknown) =>
      (Array.isArray(sent)
        ? sent.map((item: unknown, index) => (String(index) === key ? other : item))
        : { ...sent, [key]: other }) as Sent;
    const odd = [...ANYTHING, ...ODD[Array.isArray(value) ? 'list' : typeof value]!];
    return [...odd.map((replace) => put(replace(value))), ...oddRecords(value).map(put)];
  });
}
