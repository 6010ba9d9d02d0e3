/** The time of day on the rider's own clock, such as 18:05. */
export function clockText(time: Date | string): string {
  return new Date(time).toLocaleTimeString('ru-RU', { hour: '2-digit', minute: '2-digit' });
}
