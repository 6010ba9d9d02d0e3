/*
 * Compares the cached zone offsets with the engine's own formatting, hour by hour through a year.
 */
import { eventLocalParts } from './eventZone';

// Lord Howe changes by half an hour, and Casablanca twice within five weeks.
it.each(['Europe/Moscow', 'Europe/Berlin', 'Africa/Casablanca', 'Australia/Lord_Howe'])(
  'shows the time of %s at every hour, also when its clocks change',
  (timeZone) => {
    // Swedish short style gives "YYYY-MM-DD HH:MM", just like the joined parts.
    const system = new Intl.DateTimeFormat('sv-SE', {
      timeZone,
      dateStyle: 'short',
      timeStyle: 'short',
    });
    // Months count from zero: September 2014 to September 2015.
    for (let hour = Date.UTC(2014, 8, 1); hour < Date.UTC(2015, 8, 1); hour += 3_600_000) {
      const { date, time } = eventLocalParts(hour, timeZone);
      if (`${date} ${time}` !== system.format(hour)) {
        throw new Error(`${date} ${time} is ${system.format(hour)}`);
      }
    }
  },
);

it('refuses a zone that nobody knows', () => {
  expect(() => eventLocalParts(0, 'Mars/Olympus')).toThrow(RangeError);
});
