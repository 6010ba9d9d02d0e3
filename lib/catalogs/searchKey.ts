/** Names are compared without case, spaces, dashes, low lines and dots: «Sur-Ron» is "surron". */
export function searchKey(text: string): string {
  return text.toLocaleLowerCase('ru-RU').replace(/[\s\-–—_.]/gu, '');
}
