/** A sum in rubles as riders read it, in one piece on one line: "1 500 ₽", "123,4 ₽". */
export function rublesText(amount: number): string {
  return `${amount.toLocaleString('ru-RU', { maximumFractionDigits: 2 })}\u00a0₽`;
}
