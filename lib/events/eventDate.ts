const formatters = new Map<string, Intl.DateTimeFormat>();

/** "13 июня в 10:00 MSK", in the zone of the event or, without one, of the device. */
export function formatEventDate(instant: string, zone?: string | null): string {
  const known = formatters.get(zone ?? '');
  const formatter =
    known ??
    new Intl.DateTimeFormat('ru-RU', {
      timeZone: zone ?? undefined,
      day: 'numeric',
      month: 'long',
      hour: '2-digit',
      minute: '2-digit',
      timeZoneName: 'short',
    });
  // The device's own zone may change at any time.
  if (zone) formatters.set(zone, formatter);
  return formatter.format(new Date(instant));
}
