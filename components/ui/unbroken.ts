/** Keeps numbers on one line with what they count: "150 км", "7 февраля". */
export const unbroken = (text: string) => text.replace(/(\d) /g, '$1\u00a0');
